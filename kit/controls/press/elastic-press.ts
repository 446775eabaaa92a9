import { createContext, type RefCallback } from 'react'
import { followSizes } from '../../common/follow-sizes.ts'
import { stopAll } from '../../common/stop-all.ts'
import { followPress, isPrimaryPress } from '../../gestures/follow-press.ts'
import { rubberBand } from '../../gestures/rubber-band.ts'
import type { AnimatedNumber } from '../../motion/animated-number.ts'
import { clamp } from '../../motion/clamp.ts'
import { DockSpring } from '../../motion/dock-spring.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import { isDisabled } from '../use-disabling.ts'

interface Elasticity {
  hovers?: boolean
  /** By how many pixels the longer side grows under a press. */
  swell?: number
  /** By how many pixels a drag moves the element at most; by default, in proportion to its shorter side. */
  maxPullPixels?: number
  /** For a large element: only a pointer beyond its edges drags it. */
  pullBeyondBounds?: boolean
  isEnabled?: () => boolean
}

type Position = Pick<PointerEvent, 'clientX' | 'clientY'>

/** Lets other code begin, move or end the press of an element. */
export interface ElasticPressHandle {
  readonly lift: AnimatedNumber
  press(position: Position): void
  drag(position: Position): void
  release(): void
}

/**
 * Makes an element feel like jelly, as its `ref`: it grows a little under a mouse and more under a press, is drawn
 * after a pointer that drags it, and springs back.
 */
export const elasticPress: RefCallback<HTMLElement> = (element) => makeElastic(element!)

/** Like `elasticPress`, for something that keeps its size under a mouse, such as a field. */
export const elasticSurface: RefCallback<HTMLElement> = (element) =>
  makeElastic(element!, { hovers: false })

/** The default `ref` of the buttons inside. */
export const ButtonRef = createContext<RefCallback<HTMLElement> | undefined>(undefined)

const handles = new WeakMap<Element, ElasticPressHandle>()

/** The handle of the element, or of its nearest ancestor that has one. */
export function elasticPressOf(element: Element | null): ElasticPressHandle | undefined {
  return element ? (handles.get(element) ?? elasticPressOf(element.parentElement)) : undefined
}

/** How far the element, or its nearest elastic ancestor, is pressed: 0 at rest, about 1 under a finger. */
export function pressOf(element: Element): number {
  return elasticPressOf(element)?.lift.value ?? 0
}

export function makeElastic(element: HTMLElement, elasticity: Elasticity = {}): () => void {
  const { hovers = true, swell = 16, maxPullPixels, pullBeyondBounds = false } = elasticity
  const lift = new DockSpring()
  const hover = new DockSpring()
  const pullX = new DockSpring()
  const pullY = new DockSpring()
  let width = 1
  let height = 1
  let pressPoint: DOMRect | undefined
  let releasing = false
  let unfollow: (() => void) | undefined

  const show = () => {
    const swollen = lift.value + (1 - lift.value) * hover.value
    const { translate, scale } = pressStyles(
      width,
      height,
      swollen,
      swell,
      pullX.value,
      pullY.value,
    )
    element.style.translate = translate
    element.style.scale = scale
  }
  const measure = () => {
    width = element.offsetWidth
    height = element.offsetHeight
    show()
  }
  const feels = () =>
    !isDisabled(element) && elasticity.isEnabled?.() !== false && !prefersReducedMotion()
  /** The area within which a pointer doesn't drag the element. Measured anew, as the element may grow or move. */
  const slack = (point: DOMRect) => {
    if (!pullBeyondBounds) return point
    const bounds = restingBounds(element)
    bounds.x -= pullX.value
    bounds.y -= pullY.value
    return bounds
  }
  /** After a release, lets the element grow to nearly its full size first, so that a short tap is seen too. */
  const settle = () => {
    if (!releasing || lift.value < 0.975) return
    releasing = false
    lift.headFor(0, 'press')
  }
  for (const number of [lift, hover, pullX, pullY]) number.follow(show)
  lift.follow(settle)

  const handle: ElasticPressHandle = {
    lift,
    press({ clientX, clientY }) {
      if (!feels()) return
      pressPoint = new DOMRect(clientX, clientY)
      releasing = false
      lift.headFor(1, 'press')
    },
    drag({ clientX, clientY }) {
      if (!pressPoint) return
      const { left, right, top, bottom } = slack(pressPoint)
      const limit = maxPullPixels ?? maxPullPixelsFor(width, height)
      pullX.headFor(rubberBand(beyond(clientX, left, right), limit), 'track')
      pullY.headFor(rubberBand(beyond(clientY, top, bottom), limit), 'track')
    },
    release() {
      unfollow?.()
      pressPoint = undefined
      releasing = lift.end === 1
      settle()
      pullX.headFor(0, 'press')
      pullY.headFor(0, 'press')
    },
  }
  handles.set(element, handle)

  const listening = new AbortController()
  const listen = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) => element.addEventListener(type, listener, listening)

  listen('pointerenter', ({ pointerType }) => {
    if (hovers && pointerType !== 'touch' && feels()) hover.headFor(0.4, 'settle')
  })
  listen('pointerleave', () => hover.headFor(0, 'settle'))
  listen('pointerdown', (down) => {
    if (!isPrimaryPress(down)) return
    unfollow?.()
    handle.press(down)
    unfollow = followPress(down, {
      onMove: (move) => handle.drag(move),
      onEnd: () => handle.release(),
    })
  })

  return stopAll(followSizes([element], measure), () => {
    listening.abort()
    unfollow?.()
    handles.delete(element)
    for (const number of [lift, hover, pullX, pullY]) number.jumpTo(0)
  })
}

/** The CSS of an element of this size, by how far it is pressed (`lift`, from 0 to 1) and dragged (in pixels). */
export function pressStyles(
  width: number,
  height: number,
  lift: number,
  swell: number,
  pullX: number,
  pullY: number,
): { translate: string; scale: string } {
  if (lift === 0 && pullX === 0 && pullY === 0) return { translate: '', scale: '' }
  const size = 1 + lift * Math.min(0.25, swell / Math.max(width, height))
  const scaleX = size * (1 + Math.abs(pullX) / width / 2)
  const scaleY = size * (1 + Math.abs(pullY) / height / 2)
  return { translate: `${pullX}px ${pullY}px`, scale: `${scaleX} ${scaleY}` }
}

export function maxPullPixelsFor(width: number, height: number): number {
  return 0.21875 * Math.min(width, height)
}

/** The element's rectangle in the window without the scale of a press. */
export function restingBounds(element: HTMLElement): DOMRect {
  const { x, y, width, height } = element.getBoundingClientRect()
  const { offsetWidth, offsetHeight } = element
  const [left, top] = [x + (width - offsetWidth) / 2, y + (height - offsetHeight) / 2]
  return new DOMRect(left, top, offsetWidth, offsetHeight)
}

/** How far a value lies outside a range: negative below it, positive above it, 0 inside. */
export function beyond(value: number, from: number, to: number): number {
  return value - clamp(value, from, to)
}
