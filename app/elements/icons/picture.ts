import { isSvg } from '../../common/addresses/image-address.ts'
import type { Bytes } from './bytes-cache.ts'
import { drawSvg } from './drawing.ts'

const pictures = new WeakMap<Bytes, Promise<Blob>>()

/** What an `<img>` can show of an icon from outside. Fails when it is damaged or too costly. */
export function pictureOf(bytes: Bytes, source: string): Promise<Blob> {
  const known = pictures.get(bytes)
  if (known) return known
  const picture = isSvgIcon(bytes, source)
    ? drawSvg(new TextDecoder().decode(bytes), longestIconSide)
    : decodeBitmap(bytes, longestIconSide)
  pictures.set(bytes, picture)
  return picture
}

/** In pixels. */
const longestIconSide = 192

/** Servers name the type of a file as they like, so its beginning is asked too. */
function isSvgIcon(bytes: Bytes, source: string): boolean {
  if (isSvg(source)) return true
  const start = new TextDecoder().decode(bytes.subarray(0, 1024)).trimStart()
  return /^(<svg|<\?xml|<!--)/.test(start) && start.includes('<svg')
}

/** The same for any picture but an SVG, with no side longer than that many pixels. */
export async function decodeBitmap(bytes: Bytes, longestSide: number): Promise<Blob> {
  // Browsers know a bitmap by its first bytes. The type keeps them from running a script when it is opened in a tab.
  const whole = new Blob([bytes], { type: 'image/png' })
  const { width, height } = await measure(whole)
  // A small file can unpack to gigabytes.
  if (width * height > mostPixels) throw new Error(`A picture of ${width} × ${height} is no icon`)
  const scale = Math.min(1, longestSide / Math.max(width, height))
  const [resizeWidth, resizeHeight] = [Math.ceil(width * scale), Math.ceil(height * scale)]
  const bitmap = await createImageBitmap(whole, {
    resizeWidth,
    resizeHeight,
    resizeQuality: 'high',
  })
  try {
    // As it is, it also keeps its motion.
    if (scale === 1) return whole
    const canvas = new OffscreenCanvas(resizeWidth, resizeHeight)
    canvas.getContext('2d')!.drawImage(bitmap, 0, 0, resizeWidth, resizeHeight)
    return await canvas.convertToBlob()
  } finally {
    bitmap.close()
  }
}

const mostPixels = 5000 * 5000

/** Reads the size without unpacking the pixels. */
function measure(picture: Blob): Promise<{ width: number; height: number }> {
  const image = new Image()
  image.src = URL.createObjectURL(picture)
  return new Promise<HTMLImageElement>((resolve, reject) => {
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('The file is no picture'))
  }).finally(() => URL.revokeObjectURL(image.src))
}
