import { profileUrlFromQrCodes } from '../../common/addresses/app-link.ts'
import { MessageException } from '../../common/exceptions.ts'
import { logFailure } from '../../common/log/log.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { readQrCodes } from './read-codes.ts'

/** Lets a person pick a picture of a QR code, and returns the profile URL in it; null if they cancel. */
export const pickerConfigQRCode = (): Promise<string | null> => pickQrCode(profileUrlFromQrCodes)

/** Lets a person pick a picture, and returns what `find` finds in its QR codes. Throws if that is null. */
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
