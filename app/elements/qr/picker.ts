import { profileUrlFromQrCodes } from '../../common/addresses/app-link.ts'
import { MessageException } from '../../common/exceptions.ts'
import { logFailure } from '../../common/log/log.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { readQrCodes } from './read-codes.ts'

/** Lets a person pick a picture of a QR code, and gives the profile's address in it; null when they pick none. */
export const pickerConfigQRCode = (): Promise<string | null> => pickQrCode(profileUrlFromQrCodes)

/** The same for whatever is looked for among the texts of its codes. Fails when that is not there. */
export async function pickQrCode<T>(find: (codes: string[]) => T | null): Promise<T | null> {
  const picture = await pickPicture()
  if (!picture) return null
  const codes = await readQrCodes(picture).catch((error: unknown) => {
    logFailure('The picture can’t be read', error)
    return []
  })
  const found = find(codes)
  if (found !== null) return found
  throw new MessageException(currentAppLocalizations.value.pleaseUploadValidQrcode)
}

function pickPicture(): Promise<File | undefined> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]))
    input.addEventListener('cancel', () => resolve(undefined))
    input.click()
  })
}
