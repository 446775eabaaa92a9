import { useEffect, useRef } from 'react'
import { onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { isDesktop } from '../theme/platform.ts'
import { useTheme } from '../theme/theme.tsx'
import './scrollbar.css'

/**
 * The bar of whatever a person scrolls or points at: one for the whole app. Where fingers scroll there is none, unless
 * the style `--scrollbar` says "always" there. With "never" something has none anywhere.
 */
export function Scrollbar() {
  const thumb = useRef<HTMLDivElement>(null)
  const isTouch = !isDesktop(useTheme().platform)
  useEffect(() => followScrolling(thumb.current!, isTouch), [isTouch])
  return <div ref={thumb} className="scrollbar" />
}

function followScrolling(thumb: HTMLElement, isTouch: boolean): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const show = comeAndGo(thumb)
  let scroller: Element | undefined
  /** Where the person was busy last. */
  let used: Element | undefined
  let drag: { offset: number; sideways: number } | undefined

  const follow = (next: Element | undefined) => {
    if (!next || (drag && next !== scroller) || !hasBar(next, isTouch)) return
    scroller = next
    placeThumb(thumb, scroller)
    show()
  }
  const stopDragging = onDrag(thumb, {
    accepts: () => true,
    onStart() {
      drag = { offset: trackOf(scroller!).offset, sideways: 0 }
    },
    onMove({ x, y }) {
      const { room, hidden } = trackOf(scroller!)
      drag!.sideways += x
      drag!.offset += y * (isTouch ? speedAt(Math.abs(drag!.sideways)) : 1)
      scroller!.scrollTop = (drag!.offset / room) * hidden
    },
    onEnd() {
      const { scrollHeight } = scroller!
      // A long list may have grown when its last items were drawn.
      if (drag!.offset >= trackOf(scroller!).room) scroller!.scrollTop = scrollHeight
      drag = undefined
    },
  })

  const options = { signal, capture: true, passive: true }
  const use = ({ target, type }: Event) => {
    if (target === thumb || target === document.body) return
    used = target as Element
    if (type === 'pointerover') follow(scrollerAround(used, 'y', document.documentElement))
  }
  for (const type of ['pointerover', 'pointerdown', 'keydown']) addEventListener(type, use, options)
  const scroll = ({ target }: Event) => {
    // What moves by itself elsewhere needs no bar.
    if (!(target instanceof Element) || (used && !target.contains(used))) return
    follow(scrollerAround(target, 'y', target))
  }
  addEventListener('scroll', scroll, options)
  thumb.addEventListener('pointerenter', show, { signal })
  thumb.addEventListener('pointerleave', show, { signal })
  thumb.addEventListener('wheel', ({ deltaY }) => scroller?.scrollBy(0, deltaY), { signal })
  // The keyboard stays where it is.
  thumb.addEventListener('mousedown', (event) => event.preventDefault(), { signal })
  return () => {
    listening.abort()
    stopDragging()
  }
}

/** The farther a finger moves aside, the finer it scrolls. */
function speedAt(distance: number): number {
  return 1 / 2 ** Math.min(Math.floor(distance / 48), 3)
}

function hasBar(scroller: Element, isTouch: boolean): boolean {
  const wanted = getComputedStyle(scroller).getPropertyValue('--scrollbar')
  return isTouch ? wanted === 'always' : wanted !== 'never'
}

/** Where the thumb can go: what bars cover at the ends of the scroller is left out. */
function trackOf(scroller: Element) {
  const { scrollTop, scrollHeight, clientHeight } = scroller
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(scroller)
  const start = Number.parseFloat(scrollPaddingTop) || 0
  const height = clientHeight - start - (Number.parseFloat(scrollPaddingBottom) || 0)
  const length = Math.max(48, (height * clientHeight) / scrollHeight)
  const room = height - length
  const hidden = scrollHeight - clientHeight
  return { start, length, room, hidden, offset: (room * scrollTop) / hidden }
}

function placeThumb(thumb: HTMLElement, scroller: Element): void {
  const { start, length, offset } = trackOf(scroller)
  const { left, right, top } = scroller.getBoundingClientRect()
  const { direction } = getComputedStyle(scroller)
  const x = direction === 'rtl' ? `${left}px` : `calc(${right}px - 100%)`
  thumb.dir = direction
  thumb.style.height = `${length}px`
  thumb.style.translate = `${x} ${top + start + offset}px`
}

/** The function it returns shows the thumb, for as long as a pointer is on it and a little longer. */
function comeAndGo(thumb: HTMLElement): () => void {
  const [fading, staying] = [250, 1200]
  const duration = fading + staying + fading
  const hidden = { opacity: 0, visibility: 'hidden' }
  const shown = { opacity: 1, visibility: 'visible' }
  const offsets = [0, fading / duration, 1 - fading / duration, 1]
  const animation = thumb.animate(
    [hidden, shown, shown, hidden].map((styles, index) => ({ ...styles, offset: offsets[index] })),
    { duration, fill: 'both' },
  )
  animation.finish()
  return () => {
    const time = Number(animation.currentTime)
    const isHeld = thumb.matches(':hover, :active')
    animation.currentTime = isHeld ? fading : Math.min(time, fading, duration - time)
    if (isHeld) animation.pause()
    else animation.play()
  }
}
