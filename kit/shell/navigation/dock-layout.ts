import type { Edges } from '../../common/geometry.ts'
import { clamp } from '../../motion/clamp.ts'

/** How the items of a dock share its inner width, in pixels. */
export interface DockLayout {
  /** The space before the first item. */
  readonly inset: number
  readonly lensWidth: number
  /** The distance from one item to the next. */
  readonly step: number
}

/** The lens is a little wider than an item. Where it would get too narrow, the items move together to give it room. */
export function dockLayout(width: number, count: number): DockLayout {
  const step = (width - 8) / Math.max(count, 1)
  if (count < 2 || step + 8 >= minLensWidth) return { inset: 4, lensWidth: step + 8, step }
  const lensWidth = Math.min(minLensWidth, width)
  const packed = (width - lensWidth) / (count - 1)
  return { inset: (lensWidth - packed) / 2, lensWidth, step: packed }
}

const minLensWidth = 84

/** All labels shrink alike, and only a little. Those that are still too wide are cut. */
export function fitLabels({ step }: DockLayout, widths: readonly number[]) {
  const room = step - 4
  const scale = clamp(room / Math.max(...widths, 1), 0.9, 1)
  return { scale, areCut: widths.map((width) => width * scale > room + 0.01) }
}

interface LensState {
  /** The index of an item, with fractions in between. */
  readonly position: number
  readonly lift: number
  readonly jelly: number
}

/** The bounds of the lens, relative to the inner start of a dock of this inner height. */
export function lensRect(layout: DockLayout, height: number, lens: LensState): Edges {
  const { position, lift, jelly } = lens
  const centre = layout.inset + (position + 0.5) * layout.step
  const halfWidth = ((layout.lensWidth + 16 * lift) * (1 + jelly)) / 2
  const top = (height - (height + 16 * lift) * (1 - 1.4 * jelly)) / 2
  return { left: centre - halfWidth, top, right: centre + halfWidth, bottom: height - top }
}
