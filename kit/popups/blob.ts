import type { Edges } from '../common/geometry.ts'
import { lerp } from '../motion/lerp.ts'

/** A rectangle by its centre and size. */
export interface Blob {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export function blobOf({ left, top, right, bottom }: Edges): Blob {
  return { x: (left + right) / 2, y: (top + bottom) / 2, width: right - left, height: bottom - top }
}

export function edgesOf({ x, y, width, height }: Blob): Edges {
  return { left: x - width / 2, top: y - height / 2, right: x + width / 2, bottom: y + height / 2 }
}

export function shorterSide({ width, height }: Blob): number {
  return Math.min(width, height)
}

/** Grows by `aside` at the left and right, and by `above` at the top and bottom. */
export function grown(blob: Blob, aside: number, above: number): Blob {
  return { ...blob, width: blob.width + 2 * aside, height: blob.height + 2 * above }
}

/** Converts to coordinates relative to another origin. */
export function relativeTo(blob: Blob, { left, top }: Pick<Edges, 'left' | 'top'>): Blob {
  return { ...blob, x: blob.x - left, y: blob.y - top }
}

export function lerpBlob(from: Blob, to: Blob, share: number): Blob {
  return {
    x: lerp(from.x, to.x, share),
    y: lerp(from.y, to.y, share),
    width: lerp(from.width, to.width, share),
    height: lerp(from.height, to.height, share),
  }
}
