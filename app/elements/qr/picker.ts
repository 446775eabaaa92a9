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
    logFailure(`The picture can't be read`, error)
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

/** Saves a file where the person chooses, and gives the name that it has there; null when they choose no place. */
export async function saveFile(
  name: string,
  content: Uint8Array<ArrayBuffer>,
): Promise<string | null> {
  const fileName = plainFileName(name)
  const { showSaveFilePicker } = window as BrowserWithSavePicker
  if (!showSaveFilePicker) return download(fileName, content)
  const file = await showSaveFilePicker({ suggestedName: fileName, startIn: 'downloads' }).catch(
    (error: DOMException) => {
      if (error.name === 'AbortError') return null
      throw error
    },
  )
  if (!file) return null
  const writing = await file.createWritable()
  await writing.write(content)
  await writing.close()
  return file.name
}

/** Without what makes a path of it: the service may have a say in a name. */
export const plainFileName = (name: string): string =>
  name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '').replace(/^\.+/, '')

/** Not every browser has it. */
interface BrowserWithSavePicker {
  showSaveFilePicker?: (options: {
    suggestedName: string
    startIn: 'downloads'
  }) => Promise<FileSystemFileHandle>
}

/** The browser asks for a place, or takes the usual one, as the person has set it. */
function download(fileName: string, content: Uint8Array<ArrayBuffer>): string {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([content]))
  link.download = fileName
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return fileName
}
