/** Saves a file where the person chooses, and returns its name there; null if they cancel. */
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

/** Removes characters that would make the name a path, since the service may have chosen it. */
export const plainFileName = (name: string): string =>
  name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '').replace(/^\.+/, '')

/** `showSaveFilePicker` is missing in some browsers. */
interface BrowserWithSavePicker {
  showSaveFilePicker?: (options: {
    suggestedName: string
    startIn: 'downloads'
  }) => Promise<FileSystemFileHandle>
}

/** Starts a browser download, which goes to the default folder or asks for one, depending on the browser's settings. */
function download(fileName: string, content: Uint8Array<ArrayBuffer>): string {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([content]))
  link.download = fileName
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return fileName
}
