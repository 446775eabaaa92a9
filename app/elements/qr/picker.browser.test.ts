/*
 * Runs the picker on generated pictures, with a mocked click in place of the browser's file
 * dialog. Each `pick` sets the answer for the picker calls after it.
 */
import encodeQR from 'qr'
import { afterEach, expect, test, vi } from 'vitest'
import { pickerConfigQRCode } from './picker.ts'

afterEach(() => vi.restoreAllMocks())

/** A picture with a QR code for each text, beside each other. */
async function pictureOf(...texts: string[]): Promise<File> {
  const side = 300
  // Without texts the width would be 0, so a blank square is used instead.
  const drawing = new OffscreenCanvas(side * texts.length || side, side).getContext('2d')!
  for (const [index, text] of texts.entries()) {
    const rows = encodeQR(text, 'raw')
    const size = side / rows.length
    for (const [y, row] of rows.entries()) {
      for (const [x, isDark] of row.entries()) {
        // Modules can have a fractional size; the extra 0.1 overlaps neighbours so that no light
        // seams remain.
        if (isDark) drawing.fillRect(index * side + x * size, y * size, size + 0.1, size + 0.1)
      }
    }
  }
  return new File([await drawing.canvas.convertToBlob()], 'codes.png')
}

/** The person picks the file, or closes the browser's dialog. */
function pick(file?: File) {
  // Answering within the click works because the picker adds its listeners before it clicks.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const picked = new DataTransfer()
    if (file) picked.items.add(file)
    this.files = picked.files
    this.dispatchEvent(new Event(file ? 'change' : 'cancel'))
  })
}

test('finds the profile among the codes of a picture', async () => {
  const address = 'https://host.test/subscribe?token=0123456789abcdef'
  pick(await pictureOf('a word', address))
  expect(await pickerConfigQRCode()).toBe(address)
  pick()
  expect(await pickerConfigQRCode()).toBe(null)
  // No code, a code without a profile, and a file that can't be decoded all end in the same
  // message.
  for (const file of [await pictureOf(), await pictureOf('a word'), new File(['text'], 'a.png')]) {
    pick(file)
    await expect(pickerConfigQRCode()).rejects.toThrow('Please upload a valid QR code')
  }
})
