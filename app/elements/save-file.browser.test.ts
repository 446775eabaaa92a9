/*
 * Runs `saveFile` with a stubbed picker that returns real file handles from the browser's
 * origin-private storage, so the written content can be read back.
 */
import { expect, test, vi } from 'vitest'
import { saveFile } from './save-file.ts'

test('saves a file where the person wants it, unless they changed their mind', async () => {
  const content = new TextEncoder().encode('content')
  const folder = await navigator.storage.getDirectory()
  // The added `my ` shows that the result is the chosen name, not the suggested one.
  const picker = vi.fn(async ({ suggestedName }) =>
    folder.getFileHandle(`my ${suggestedName}`, { create: true }),
  )
  vi.stubGlobal('showSaveFilePicker', picker)
  expect(await saveFile('poster.png', content)).toBe('my poster.png')
  const saved = await (await folder.getFileHandle('my poster.png')).getFile()
  expect(await saved.text()).toBe('content')
  picker.mockRejectedValue(new DOMException('', 'AbortError'))
  expect(await saveFile('poster.png', content)).toBe(null)
  vi.unstubAllGlobals()
})
