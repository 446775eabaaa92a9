import { useEffect, useRef } from 'react'
import { onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { selectionClick } from '../gestures/selection-click.ts'
import { isDesktop } from '../theme/platform.ts'
import { useTheme } from '../theme/theme.tsx'
import { fling } from './fling.ts'
import { Thumb } from './thumb.ts'
import { isOverTrack, trackOf } from './track.ts'
import './scrollbar.css'

/**
 * The scrollbar of whatever a person scrolls or points at: one for the whole app. Touch platforms have none, unless
 * the scroller's style `--scrollbar` is "always". With "never", it has none on any platform.
 */
export function Scrollbar() {
  const thumb = useRef<HTMLDivElement>(null)
  const isTouch = !isDesktop(useTheme().platform)
  useEffect(() => followScrolling(thumb.current!, isTouch), [isTouch])
  return <div ref={thumb} className="scrollbar" />
}

function followScrolling(element: HTMLElement, isTouch: boolean): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const thumb = new Thumb(element)
  /** The element that the person used last. */
  let used: Element | undefined

  const follow = (scroller: Element | undefined) => {
    const isHeldElsewhere = scroller !== thumb.scroller && element.matches(':active')
    if (scroller && !isHeldElsewhere && hasBar(scroller, isTouch)) thumb.showOn(scroller)
  }
  const use = ({ target }: Event) => {
    if (target !== element && target !== document.body) used = target as Element
  }
  const point = (event: PointerEvent) => {
    if (event.target === element || event.buttons !== 0) return
    const scroller = scrollerAround(event.target as Element, 'y', document.documentElement)
    const isPointedAt = scroller !== undefined && isOverTrack(scroller, event)
    element.classList.toggle('pointed-at', isPointedAt)
    if (isPointedAt || event.type === 'pointerover') follow(scroller)
  }
  const scroll = ({ target }: Event) => {
    // Content elsewhere that scrolls by itself needs no scrollbar.
    if (!(target instanceof Element) || (used && !target.contains(used))) return
    follow(scrollerAround(target, 'y', target))
  }

  const options = { signal, capture: true, passive: true }
  for (const type of ['pointerover', 'pointerdown', 'wheel', 'keydown'])
    addEventListener(type, use, options)
  addEventListener('pointerover', point, options)
  addEventListener('pointermove', point, options)
  addEventListener('scroll', scroll, options)
  element.addEventListener('pointerenter', () => thumb.hold(true), { signal })
  element.addEventListener('pointerleave', () => thumb.hold(false), { signal })
  element.addEventListener('pointerdown', (press) => takeHold(thumb.scroller!, press), { signal })
  element.addEventListener('wheel', ({ deltaY }) => thumb.scroller?.scrollBy(0, deltaY), { signal })
  // Keeps the keyboard focus where it is.
  element.addEventListener('mousedown', (event) => event.preventDefault(), { signal })
  const stopScrubbing = scrub(element, thumb, isTouch)
  return () => {
    listening.abort()
    stopScrubbing()
    thumb.hide()
  }
}

/** A press on the track moves the thumb there. */
function takeHold(scroller: Element, { pointerType, button, offsetY }: PointerEvent): void {
  if (pointerType === 'touch') return selectionClick()
  const { length, room, hidden } = trackOf(scroller)
  if (button !== 0 || (offsetY >= 0 && offsetY <= length)) return
  scroller.scrollTop += ((offsetY - length / 2) / room) * hidden
}

function scrub(element: HTMLElement, thumb: Thumb, isTouch: boolean): () => void {
  let scroller: Element
  let offset = 0
  let sideways = 0
  const rate = () => (isTouch ? speedAt(Math.abs(sideways)) : 1)
  return onDrag(element, {
    accepts: () => true,
    onStart() {
      scroller = thumb.scroller!
      offset = trackOf(scroller).offset
      sideways = 0
    },
    onMove({ x, y }) {
      const { room, hidden } = trackOf(scroller)
      sideways += x
      offset += y * rate()
      scroller.scrollTop = (offset / room) * hidden
    },
    onEnd({ y }, { pointerType }) {
      // A long list may have grown when its last items were drawn.
      if (offset >= trackOf(scroller).room) scroller.scrollTop = scroller.scrollHeight
      else if (pointerType === 'touch' && rate() === 1) fling(scroller, 'y', y)
    },
  })
}

/** The farther a finger moves aside, the finer it scrolls. */
function speedAt(distance: number): number {
  return 1 / 2 ** Math.min(Math.floor(distance / 48), 3)
}

function hasBar(scroller: Element, isTouch: boolean): boolean {
  const wanted = getComputedStyle(scroller).getPropertyValue('--scrollbar')
  return isTouch ? wanted === 'always' : wanted !== 'never'
}
