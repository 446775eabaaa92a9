import type { Offset } from '../gestures/on-drag.ts'
import { rubberBand } from '../gestures/rubber-band.ts'

/** How a page looks on its way out of something smaller, and back. All but its place is measured in its own pixels. */
export interface ContainerFrame {
  /** Its middle, seen from the top left of where it belongs. */
  readonly x: number
  readonly y: number
  readonly scale: number
  /** How much of it shows, from the top. */
  readonly height: number
  readonly radius: number
}

export function between(from: ContainerFrame, to: ContainerFrame, share: number): ContainerFrame {
  const mix = (part: keyof ContainerFrame) => from[part] + (to[part] - from[part]) * share
  return {
    x: mix('x'),
    y: mix('y'),
    scale: mix('scale'),
    height: mix('height'),
    radius: mix('radius'),
  }
}

/** A page in its place. */
export function wholeFrame({ offsetWidth, offsetHeight }: HTMLElement): ContainerFrame {
  return { x: offsetWidth / 2, y: offsetHeight / 2, scale: 1, height: offsetHeight, radius: 0 }
}

/** A page as small as the element from which it opens, which lies in another layer. */
export function closedFrame(page: HTMLElement, source: HTMLElement): ContainerFrame {
  const layer = source.closest<HTMLElement>('.route')!
  const room = layer.getBoundingClientRect()
  const place = source.getBoundingClientRect()
  // A layer that has stepped back is drawn smaller than it is.
  const size = room.width / layer.offsetWidth
  const scale = place.width / size / page.offsetWidth
  return {
    x: (place.x + place.width / 2 - room.x) / size,
    y: (place.y + place.height / 2 - room.y) / size,
    scale,
    height: place.height / size / scale,
    radius: Number.parseFloat(getComputedStyle(source).borderRadius) / scale,
  }
}

/**
 * A page that a person draws in a direction: to one side, or down. It follows less and less elsewhere, and gets smaller
 * around the place where they hold it.
 */
export function drawnFrame(
  page: HTMLElement,
  hold: Offset,
  direction: Offset,
  way: Offset,
): ContainerFrame {
  const { offsetWidth: width, offsetHeight: height } = page
  const whole = wholeFrame(page)
  const free = 0.6 * (direction.x === 0 ? height : width)
  const pull = wayAlong(direction, way)
  const followed = Math.min(Math.max(pull, 0), free)
  const along = followed + rubberBand(pull - followed, width)
  const aside = { x: way.x - pull * direction.x, y: way.y - pull * direction.y }
  const distance = Math.hypot(aside.x, aside.y)
  const yielding = distance === 0 ? 0 : rubberBand(distance, width) / distance
  const shrinking = (0.4 * along) / free
  return {
    ...whole,
    x: whole.x + along * direction.x + aside.x * yielding + (hold.x - whole.x) * shrinking,
    y: whole.y + along * direction.y + aside.y * yielding + (hold.y - whole.y) * shrinking,
    scale: 1 - shrinking,
  }
}

export function wayAlong(direction: Offset, { x, y }: Offset): number {
  return x * direction.x + y * direction.y
}
