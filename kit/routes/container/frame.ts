import type { Offset, Size } from '../../common/geometry.ts'
import { rubberBand } from '../../gestures/rubber-band.ts'
import { clamp } from '../../motion/clamp.ts'
import { lerp } from '../../motion/lerp.ts'

/** The geometry of a page that grows out of an element. All but `x` and `y` is in the page's own, unscaled pixels. */
export interface ContainerFrame {
  /** The centre of the page, relative to the top left corner of its final place. */
  readonly x: number
  readonly y: number
  readonly scale: number
  /** The visible height, from the top. */
  readonly height: number
  readonly topRadius: number
  readonly bottomRadius: number
  /** The blur and the vertical offset of the shadow. */
  readonly blur: number
  readonly drop: number
}

/** Makes a frame by computing each of its parts. */
export function frameOf(partOf: (part: keyof ContainerFrame) => number): ContainerFrame {
  const parts = ['x', 'y', 'scale', 'height', 'topRadius', 'bottomRadius', 'blur', 'drop'] as const
  return Object.fromEntries(parts.map((part) => [part, partOf(part)])) as never
}

/** Interpolates between frames for a page that zooms. */
export function between(from: ContainerFrame, to: ContainerFrame, share: number): ContainerFrame {
  return frameOf((part) => lerp(from[part], to[part], share))
}

/** Interpolates between frames so that each edge moves in a straight line. */
export function edgewise(from: ContainerFrame, to: ContainerFrame, share: number): ContainerFrame {
  const { x, y, scale } = between(from, to, share)
  const onScreen = (part: keyof ContainerFrame) =>
    lerp(from[part] * from.scale, to[part] * to.scale, share)
  return { ...frameOf((part) => onScreen(part) / scale), x, y, scale }
}

/** The frame of a page that is fully open. */
export function wholeFrame({ width, height }: Size): ContainerFrame {
  return {
    x: width / 2,
    y: height / 2,
    scale: 1,
    height,
    topRadius: 0,
    bottomRadius: 0,
    blur: 40,
    drop: 10,
  }
}

/** The frame of a page that is shrunk to a box with round corners. */
export function closedFrame(
  page: Size,
  box: Offset & Size,
  [top, bottom]: readonly number[],
): ContainerFrame {
  const scale = box.width / page.width
  return {
    x: box.x + box.width / 2,
    y: box.y + box.height / 2,
    scale,
    height: box.height / scale,
    topRadius: top! / scale,
    bottomRadius: bottom! / scale,
    blur: 3 / scale,
    drop: -3 / scale,
  }
}

/** The share of its size by which the page below shrinks. */
export function shrinkingOf(width: number): number {
  return Math.min(0.2, 34.667 / width)
}

/** Moves a frame on the page below together with that page, which has shrunk by a share of its way. */
export function recededFrame(page: Size, frame: ContainerFrame, share: number): ContainerFrame {
  const size = 1 - shrinkingOf(page.width) * share
  const { x, y } = wholeFrame(page)
  return {
    ...frame,
    x: x + (frame.x - x) * size,
    y: y + (frame.y - y) * size,
    scale: frame.scale * size,
  }
}

/**
 * The frame of a page that is dragged to one side or down. It resists other directions, and shrinks
 * around the point where it is held.
 */
export function draggedFrame(
  page: Size,
  hold: Offset,
  direction: Offset,
  way: Offset,
): ContainerFrame {
  const { width, height } = page
  const whole = wholeFrame(page)
  const free = 0.6 * (direction.x === 0 ? height : width)
  const pull = wayAlong(direction, way)
  const followed = clamp(pull, 0, free)
  const along = followed + rubberBand(pull - followed, width)
  const aside = { x: way.x - pull * direction.x, y: way.y - pull * direction.y }
  const distance = Math.hypot(aside.x, aside.y)
  const yielding = distance === 0 ? 0 : rubberBand(distance, width) / distance
  const shrinking = (freeShrinking * along) / free
  return {
    ...whole,
    x: whole.x + along * direction.x + aside.x * yielding + (hold.x - whole.x) * shrinking,
    y: whole.y + along * direction.y + aside.y * yielding + (hold.y - whole.y) * shrinking,
    scale: 1 - shrinking,
  }
}

/** How far a page has been dragged: 1 is where it begins to resist. */
export function progressOf({ scale }: ContainerFrame): number {
  return (1 - scale) / freeShrinking
}

const freeShrinking = 0.4

export function wayAlong(direction: Offset, { x, y }: Offset): number {
  return x * direction.x + y * direction.y
}
