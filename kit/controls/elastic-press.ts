import { createContext, type RefCallback } from 'react'
import { rubberBand } from '../gestures/rubber-band.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import { type Spring, springOf } from '../motion/spring.ts'

const pressSpring: Spring = { mass: 1, stiffness: 311, damping: 20.915 }
const hoverSpring = springOf(500, 0.32)
const trackSpring = springOf(120)

interface Elasticity {
  hovers?: boolean
  /** The pixels by which the longer side grows. */
  swell?: number
  /** The pixels by which it is drawn at most. Small things are drawn less. */
  mostPull?: number
}

/**
 * Makes an element feel like jelly, as its `ref`: it swells a little under a mouse and more under a press, is drawn
 * after a pointer that drags it, and springs back.
 */
export const elasticPress: RefCallback<HTMLElement> = (element) => makeElastic(element!)

/** What the buttons inside have as their `ref`, unless they are told otherwise. */
export const ButtonRef = createContext<RefCallback<HTMLElement> | undefined>(undefined)

const lifts = new WeakMap<Element, AnimatedNumber>()

/** How far the nearest elastic element at or around this one is pressed: 0 at rest, about 1 under a finger. */
export function pressOf(element: Element | null): number {
  return element ? (lifts.get(element)?.value ?? pressOf(element.parentElement)) : 0
}

export function makeElastic(element: HTMLElement, elasticity: Elasticity = {}): () => void {
  const { hovers = true, swell = 16, mostPull = Infinity } = elasticity
  const lift = new AnimatedNumber()
  const hover = new AnimatedNumber()
  const pullX = new AnimatedNumber()
  const pullY = new AnimatedNumber()
  let width = 1
  let height = 1
  let releasing = false
  lifts.set(element, lift)

  const show = () => {
    const swollen = lift.value + (1 - lift.value) * hover.value
    const size = 1 + swollen * Math.min(0.25, swell / Math.max(width, height))
    const scaleX = size * (1 + Math.abs(pullX.value) / width / 2)
    const scaleY = size * (1 + Math.abs(pullY.value) / height / 2)
    const isAtRest = scaleX === 1 && scaleY === 1
    element.style.translate = isAtRest ? '' : `${pullX.value}px ${pullY.value}px`
    element.style.scale = isAtRest ? '' : `${scaleX} ${scaleY}`
  }
  /** Whether it gives way now, with the size that it has. */
  const feels = () => {
    if (element.matches(':disabled') || prefersReducedMotion()) return false
    width = element.offsetWidth
    height = element.offsetHeight
    return true
  }
  /** Also a short tap shows the swell nearly whole. */
  const settle = () => {
    if (!releasing || lift.value < 0.975) return
    releasing = false
    lift.springTo(0, pressSpring)
  }
  for (const number of [lift, hover, pullX, pullY]) number.follow(show)
  lift.follow(settle)

  const listening = new AbortController()
  const listen = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) => element.addEventListener(type, listener, listening)

  listen('pointerenter', ({ pointerType }) => {
    if (hovers && pointerType !== 'touch' && feels()) hover.springTo(0.4, hoverSpring)
  })
  listen('pointerleave', () => hover.end !== 0 && hover.springTo(0, hoverSpring))
  listen('pointerdown', (down) => {
    if (!down.isPrimary || down.button !== 0 || !feels()) return
    releasing = false
    lift.springTo(1, pressSpring)
    followDrag(down)
  })

  /** The element moves with the press, so the whole window tells where the pointer is. */
  const followDrag = (down: PointerEvent) => {
    const dragging = new AbortController()
    const signal = AbortSignal.any([dragging.signal, listening.signal])
    const limit = Math.min(0.21875 * Math.min(width, height), mostPull)
    const end = () => {
      dragging.abort()
      releasing = true
      settle()
      pullX.springTo(0, pressSpring)
      pullY.springTo(0, pressSpring)
    }
    const drag = ({ clientX, clientY }: PointerEvent) => {
      pullX.springTo(rubberBand(clientX - down.clientX, limit), trackSpring)
      pullY.springTo(rubberBand(clientY - down.clientY, limit), trackSpring)
    }
    addEventListener('pointermove', drag, { signal })
    addEventListener('pointerup', end, { signal })
    addEventListener('pointercancel', end, { signal })
  }

  return () => {
    listening.abort()
    for (const number of [lift, hover, pullX, pullY]) number.jumpTo(0)
  }
}
