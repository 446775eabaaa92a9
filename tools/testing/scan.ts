import type { Page } from 'playwright-core'
import decodeQR from 'qr/decode.js'

/** Reads the QR code in an image file. The page only decodes the image. */
export async function scan(page: Page, file: Buffer): Promise<string> {
  const { pixels, ...size } = await page.evaluate(async (base64) => {
    const bytes = Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0))
    const picture = await createImageBitmap(new Blob([bytes]))
    const { width, height } = picture
    const pen = new OffscreenCanvas(width, height).getContext('2d')!
    pen.drawImage(picture, 0, 0)
    // Millions of numbers leave the page many times faster as one text.
    return { width, height, pixels: pen.getImageData(0, 0, width, height).data.join() }
  }, file.toString('base64'))
  return decodeQR({ ...size, data: Uint8Array.from(JSON.parse(`[${pixels}]`)) })
}
