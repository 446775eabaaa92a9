/*
 * Takes one screenshot and returns a function that looks up single pixels in it, so what changes
 * on the page afterwards doesn't show in its answers.
 */
import { page } from 'vitest/browser'

export type Pixel = readonly [red: number, green: number, blue: number]

/** Reads the pixels on the screen within an element. A screenshot of the element alone would lack its backdrop. */
export async function pixelsOf(element: Element): Promise<(x: number, y: number) => Pixel> {
  const { left, top } = element.getBoundingClientRect()
  const body = document.body.getBoundingClientRect()
  const base64 = await page.screenshot({ save: false, animations: 'allow' })
  const picture = await createImageBitmap(
    new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))]),
  )
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d', {
    willReadFrequently: true,
  })!
  context.drawImage(picture, 0, 0)
  // Picture pixels per CSS pixel: a picture 1600 wide of a body 800 wide gives 2.
  const scale = picture.width / body.width
  return (x, y) => {
    // The half aims at the middle of a CSS pixel: at scale 2, 3 pixels from the body's edge reads
    // column 7, not 6 where two pixels meet.
    const [across, down] = [left - body.left + x + 0.5, top - body.top + y + 0.5]
    const [red, green, blue] = context.getImageData(across * scale, down * scale, 1, 1).data
    return [red!, green!, blue!]
  }
}
