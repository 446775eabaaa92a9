import { clamp } from '../motion/clamp.ts'
import { lerp } from '../motion/lerp.ts'

/**
 * A rectangle whose corners begin softly, as SVG path data: the outline that `--smooth` and `--smooth-corner` give to a
 * box. The nearer it comes to a pill, the rounder its ends.
 */
export function smoothRectangle(
  left: number,
  top: number,
  right: number,
  bottom: number,
  radius: number,
): string {
  const half = Math.min(right - left, bottom - top) / 2
  const wanted = 1.25 * radius
  const reach = Math.min(wanted, half)
  const roundness = clamp((wanted / half - 1) / 0.25)
  const handle = reach * lerp(softHandle, roundHandle, roundness)
  const rest = reach - handle
  return [
    `M${left + reach} ${top}H${right - reach}`,
    `c${handle} 0 ${reach} ${rest} ${reach} ${reach}V${bottom - reach}`,
    `c0 ${handle} ${-rest} ${reach} ${-reach} ${reach}H${left + reach}`,
    `c${-handle} 0 ${-reach} ${-rest} ${-reach} ${-reach}V${top + reach}`,
    `c0 ${-handle} ${rest} ${-reach} ${reach} ${-reach}Z`,
  ].join('')
}

/** Where the control points of a corner's curve lie, as a share of its reach. */
const softHandle = 0.71
const roundHandle = 0.5523
