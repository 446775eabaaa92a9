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
