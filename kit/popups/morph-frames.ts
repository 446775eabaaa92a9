// The frames of a popup's opening and closing. Times are in seconds, positions relative to the popup's box.

import { clamp } from '../motion/clamp.ts'
import { curves } from '../motion/curve.ts'
import { lerp } from '../motion/lerp.ts'
import { dropletSpring, springMotion } from '../motion/spring.ts'
import { type Blob, edgesOf, grown, lerpBlob, shorterSide } from './blob.ts'

export const openSeconds = 0.45
export const returnSeconds = 0.5

/** What a popup grows out of. */
export interface MorphSource {
  /** The anchor, with some room around one that has no surface of its own. */
  readonly blob: Blob
  /** Whether a drop with a picture of the anchor is drawn. */
  readonly hasPicture: boolean
}

export interface MorphFrame {
  readonly card: Blob
  readonly radius: number
  readonly drop: Blob | undefined
  /** The distance in pixels at which the card and the drop begin to merge. */
  readonly reach: number
  /** How far the surface has changed from the look of the anchor (0) to that of the card (1). */
  readonly growth: number
  readonly picture: { readonly opacity: number; readonly blur: number }
  readonly content: { readonly opacity: number; readonly blur: number; readonly scale: number }
}

export const fullReach = 28
const cardRadius = 24

/** A small blob leaves the anchor and grows into the card, while the anchor shrinks to a drop and sinks into it. */
export function openingAt(time: number, source: MorphSource, target: Blob): MorphFrame {
  const { blob: anchor, hasPicture } = source
  const progress = 1 + opening.positionAt(time)
  const growth = clamp(progress)
  const scale = lerp((0.41 * shorterSide(anchor)) / target.width, 1, progress)
  const height = lerp(target.width, target.height, progress)
  const way = target.y - anchor.y
  const overshoot = Math.min(1, Math.abs(way) / 30) * 23 + 0.124 * Math.abs(way)
  const lift = hasPicture ? Math.sign(way) * overshoot * pulse(time, 0.098, 3.3) : 0
  const { x, y } = lerpBlob(anchor, target, progress)
  const round = { x, y: y + lift, width: target.width * scale, height: height * scale }
  const card = stretchedLike(anchor, round, 1 - growth)
  const roundness = corners.positionAt(Math.max(0, time - 0.07))
  const sunk = Math.min(1, growth / 0.25)
  return {
    card,
    radius: Math.max(0, Math.min(height / 2, 0.48 * target.width * roundness + cardRadius) * scale),
    drop: hasPicture ? lerpBlob(anchor, restingDrop(anchor, target), progress) : undefined,
    reach: fullReach,
    growth,
    picture: { opacity: 1 - sunk, blur: 4 * sunk },
    content: {
      opacity: growth,
      blur: Math.hypot(4 * (1 - growth), 1.9 * pulse(time, 0.069, 2.1)),
      scale: card.width / target.width,
    },
  }
}

/** The card falls back into the anchor, and the drop becomes the anchor again. `cutShort` is where the opening got to. */
export function returnAt(
  time: number,
  anchor: Blob,
  from: Blob,
  cutShort?: MorphFrame,
): MorphFrame {
  const start = cutShort?.card ?? from
  // Damps the spring out at the end, as it hasn't settled by then, and the anchor must take over without a jump.
  const freedom = 1 - curves.easeIn((time - 0.4) / 0.1)
  const progress = 1 + droplet.positionAt(time) * freedom
  const way = start.y - anchor.y
  const swing = (share: number, most: number) => clamp(share * way, -most, most) * freedom
  const scale = lerp(
    1,
    (0.41 * shorterSide(anchor)) / Math.max(start.width, start.height),
    progress,
  )
  const { x, y } = lerpBlob(start, anchor, progress)
  const round = {
    x,
    y: y + swing(0.21, 22) * pulse(time, 0.072, 2.4),
    width: start.width * scale,
    height: lerp(start.height, start.width, progress) * scale,
  }
  const card = stretchedLike(anchor, round, clamp(progress))
  const drop = lerpBlob(cutShort?.drop ?? quarterDrop(anchor, start), anchor, progress)
  const opacity = (cutShort?.growth ?? 1) * (1 - curves.easeOut(time / 0.1))
  return {
    card,
    radius: Math.max(0, lerp(cutShort?.radius ?? cardRadius, start.width / 2, progress) * scale),
    drop: { ...drop, y: drop.y - swing(0.25, 19) * pulse(time, 0.176, 4.9) },
    reach: Math.min(1, time / 0.05) * fullReach * (1 - lettingGoAt(time)),
    growth: clamp(1 - progress),
    picture: { opacity: lerp(0.2, 1, curves.ease(time / 0.47)), blur: 0 },
    content: {
      opacity,
      blur: 8 * (1 - opacity),
      scale: Math.min(card.width / from.width, card.height / from.height),
    },
  }
}

/** How far the neck between the card and the drop has dissolved while the popup closes, from 0 to 1. */
export function lettingGoAt(time: number): number {
  return curves.easeInOut((time / returnSeconds - 0.6) / 0.3)
}

const opening = springMotion({ mass: 1, stiffness: 400, damping: 30.16 }, -1, 0)
const corners = springMotion({ mass: 1, stiffness: 324, damping: 27 }, 1, 0)
const droplet = springMotion(dropletSpring, -1, 0)

/** Rises from 0 to 1 at the time `peak`, then decays. */
function pulse(time: number, peak: number, sharpness: number): number {
  return time > 0 ? (time / peak) ** sharpness * Math.exp(sharpness * (1 - time / peak)) : 0
}

/** Stretches a blob by a share of the difference between the anchor's longer and shorter side. */
function stretchedLike(anchor: Blob, blob: Blob, share: number): Blob {
  const side = shorterSide(anchor)
  return {
    ...blob,
    width: Math.max(0, blob.width + (anchor.width - side) * share),
    height: Math.max(0, blob.height + (anchor.height - side) * share),
  }
}

function quarterDrop(anchor: Blob, card: Blob): Blob {
  return { ...lerpBlob(anchor, card, 0.25), width: anchor.width / 4, height: anchor.height / 4 }
}

/** The drop at rest: so deep in the card that it no longer bulges the card's edge. */
function restingDrop(anchor: Blob, card: Blob): Blob {
  const drop = quarterDrop(anchor, card)
  const depth = Math.max(drop.width, drop.height) / 2 + fullReach + 8
  const inner = grown(card, -depth, -depth)
  if (shorterSide(inner) <= 0) return { ...drop, x: card.x, y: card.y }
  const { left, top, right, bottom } = edgesOf(inner)
  return { ...drop, x: clamp(drop.x, left, right), y: clamp(drop.y, top, bottom) }
}
