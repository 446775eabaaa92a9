import type { Edges } from '../../common/geometry.ts'
import { RecentResults } from '../../common/recent-results.ts'
import { type Field, meltedField, roundedField } from '../../goo/field.ts'

/** What the displacement map of a pane depends on. */
export interface PaneShape {
  readonly width: number
  readonly height: number
  readonly bezel: number
  readonly blobs: readonly Edges[]
  readonly links: readonly number[]
  /** The corner radius of the first blob; the others are pills. */
  readonly radius?: number
}

const maps = new RecentResults<string>()
/** A larger pane gets a coarser map: it is smooth, and stretched to fit. */
const maxMapPixels = 24_000

/** The data URL of a displacement map: red and green point inwards from the outline, less and less across the bezel. */
export function bendMap(shape: PaneShape): string {
  return maps.get(JSON.stringify(shape), () => drawMap(shape))
}

function drawMap(shape: PaneShape): string {
  const { width, height, bezel } = shape
  const density = Math.min(1, Math.sqrt(maxMapPixels / (width * height)))
  const picture = new ImageData(Math.ceil(width * density), Math.ceil(height * density))
  const { data, width: columns, height: rows } = picture
  const field = fieldOf(shape)
  for (let pixel = 0; pixel < columns * rows; pixel++) {
    const x = (((pixel % columns) + 0.5) * width) / columns
    const y = ((Math.floor(pixel / columns) + 0.5) * height) / rows
    const depth = Math.max(-field(x, y), 0)
    const strength = depth < bezel ? 127 * (1 - depth / bezel) ** 2.4 : 0
    data[4 * pixel] = 128 + (strength && strength * (field(x - 0.5, y) - field(x + 0.5, y)))
    data[4 * pixel + 1] = 128 + (strength && strength * (field(x, y - 0.5) - field(x, y + 0.5)))
    data[4 * pixel + 3] = 255
  }
  const canvas = Object.assign(document.createElement('canvas'), { width: columns, height: rows })
  canvas.getContext('2d', { willReadFrequently: true })!.putImageData(picture, 0, 0)
  return canvas.toDataURL()
}

function fieldOf({ blobs, links, radius }: PaneShape): Field {
  return blobs
    .map((blob, index) => roundedField(blob, index === 0 ? radius : undefined))
    .reduce((melted, next, index) => meltedField(melted, next, links[index - 1] ?? 0))
}
