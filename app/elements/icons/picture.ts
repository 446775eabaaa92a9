import { isSvg } from '../../common/addresses/image-address.ts'
import { TaskPool } from '../../common/tasks/task-pool.ts'
import type { Bytes } from './bytes-cache.ts'
import { drawSvg } from './drawing.ts'

const pictures = new WeakMap<Bytes, Promise<Blob>>()

/** Converts an external icon to a bitmap for an `<img>`. Throws if the icon is damaged or too complex. */
export function pictureOf(bytes: Bytes, source: string): Promise<Blob> {
  const known = pictures.get(bytes)
  if (known) return known
  const picture = isSvgIcon(bytes, source)
    ? drawing.run(() => drawSvg(new TextDecoder().decode(bytes), maxIconSidePixels))
    : decodeBitmap(bytes, maxIconSidePixels, maxIconPixels)
  pictures.set(bytes, picture)
  return picture
}

const maxIconSidePixels = 192
/** Larger pictures are refused. No icon needs as many pixels. */
const maxIconPixels = 2048 * 2048

/** Also checks the first bytes, since servers may give a wrong file type. */
function isSvgIcon(bytes: Bytes, source: string): boolean {
  if (isSvg(source)) return true
  const start = new TextDecoder().decode(bytes.subarray(0, 1024)).trimStart()
  return /^(<svg|<\?xml|<!--)/.test(start) && start.includes('<svg')
}

/** Converts any picture but an SVG, and scales it down to the given size. */
export function decodeBitmap(
  bytes: Bytes,
  maxSidePixels: number,
  maxPixels = 5000 * 5000,
): Promise<Blob> {
  return drawing.run(() => decode(bytes, maxSidePixels, maxPixels))
}

/** One after another: a hundred large pictures at once would take gigabytes, and stop the page for seconds. */
const drawing = new TaskPool(1)

async function decode(bytes: Bytes, maxSidePixels: number, maxPixels: number): Promise<Blob> {
  // Browsers detect a bitmap by its first bytes. The MIME type keeps scripts from running when it is opened in a tab.
  const whole = new Blob([bytes], { type: 'image/png' })
  const { width, height } = await measure(whole)
  // A small file can unpack to gigabytes.
  if (width * height > maxPixels) throw new Error(`A picture of ${width} × ${height} is too large`)
  const scale = Math.min(1, maxSidePixels / Math.max(width, height))
  const [resizeWidth, resizeHeight] = [Math.ceil(width * scale), Math.ceil(height * scale)]
  const bitmap = await createImageBitmap(whole, {
    resizeWidth,
    resizeHeight,
    resizeQuality: 'high',
  })
  try {
    // The original file keeps its animation.
    if (scale === 1) return whole
    const canvas = new OffscreenCanvas(resizeWidth, resizeHeight)
    canvas.getContext('2d')!.drawImage(bitmap, 0, 0, resizeWidth, resizeHeight)
    return await canvas.convertToBlob()
  } finally {
    bitmap.close()
  }
}

/** Reads the picture's size without decoding its pixels. */
function measure(picture: Blob): Promise<{ width: number; height: number }> {
  const image = new Image()
  image.src = URL.createObjectURL(picture)
  return new Promise<HTMLImageElement>((resolve, reject) => {
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('The file is no picture'))
  }).finally(() => URL.revokeObjectURL(image.src))
}
