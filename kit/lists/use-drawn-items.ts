import { type Key, startTransition, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { followSizes } from '../common/follow-sizes.ts'
import { isTextField } from '../focus/is-text-field.ts'
import { clamp } from '../motion/clamp.ts'
import { useHasArrived } from '../routes/use-route-settled.ts'
import { ExtentList } from './extent-list.ts'
import { scaleOf, scrollerOf, showItem, viewOf } from './list-view.ts'
import { WidthAnchor } from './width-anchor.ts'

/** The rendered items: those from `first` up to `end`, and the one that has the focus. */
interface Drawn {
  readonly first: number
  readonly end: number
  readonly focused?: number
  /** An item that was in view, whose key shows by how many places the items have moved after a change of the list. */
  readonly known?: { readonly index: number; readonly key: Key }
}

/** How many items are rendered before and after those in view, and how many of them at a time. */
const itemsAround = 100
const step = 20

/** The assumed height of an item in pixels, until some are measured. */
const estimatedHeight = 56

/** Decides which items of a long list are rendered while a person scrolls, and measures them. */
export function useDrawnItems(
  itemCount: number,
  itemKey: ((index: number) => Key) | undefined,
  initialIndex = 0,
  onNearEnd?: () => void,
) {
  const hasArrived = useHasArrived()
  const list = useRef<HTMLUListElement>(null)
  const scroller = useRef<Element>(null)
  const scrolling = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** The key, Home or End, that is scrolling to an end of the list. */
  const scrollKey = useRef<string>(undefined)
  /** The item count at the last call of `onNearEnd`; undefined while the end isn't near. */
  const nearEndCount = useRef<number>(undefined)
  const [extents] = useState(() => new ExtentList(estimatedHeight))
  extents.resize(itemCount)
  const [anchor] = useState(() => new WidthAnchor())

  const [drawn, setDrawn] = useState<Drawn>(() => {
    const inWindow = Math.ceil(innerHeight / estimatedHeight)
    return { first: initialIndex - inWindow, end: initialIndex + inWindow }
  })
  const distance = itemKey && itemCount > 0 ? distanceTo(drawn.known, itemCount, itemKey) : 0
  const moved = distance ?? 0
  const end = clamp(drawn.end + moved, 0, itemCount)
  const first = clamp(drawn.first + moved, 0, end)

  /** Renders the items that have come into view, and those around them when there is time. */
  const follow = useEffectEvent(() => {
    const { top, bottom } = viewOf(list.current!, scroller.current!)
    if (top === bottom) return

    const draw = (next: Drawn) => {
      if (next.first === first && next.end === end && distance === 0) return
      const focused = list.current!.querySelector<HTMLElement>(':scope > :focus-within')
      const index = Math.min(extents.indexForOffset(top), itemCount - 1)
      setDrawn({
        ...next,
        focused: focused ? Number(focused.dataset.index) : undefined,
        known: itemKey && itemCount > 0 ? { index, key: itemKey(index) } : undefined,
      })
    }
    const halfView = (bottom - top) / 2
    const isNearEnd = onNearEnd && bottom + halfView >= extents.offsetForIndex(itemCount)
    // Deferred, as the caller may change the state of what is being rendered.
    if (isNearEnd && nearEndCount.current !== itemCount) queueMicrotask(onNearEnd)
    nearEndCount.current = isNearEnd ? itemCount : undefined

    // Only the items in view until the page's opening transition has ended.
    const margin = hasArrived ? halfView : 0
    const needed = {
      first: extents.indexForOffset(top - margin),
      end: Math.min(itemCount, extents.indexForOffset(bottom + margin) + 1),
    }
    if (needed.first < first || needed.end > end) {
      draw(needed)
    } else if (hasArrived && !scrolling.current) {
      const farthest = {
        first: Math.floor(needed.first / step) * step - itemsAround,
        end: Math.ceil(needed.end / step) * step + itemsAround,
      }
      startTransition(() =>
        draw({
          first: Math.max(0, farthest.first, first - step),
          end: Math.min(itemCount, farthest.end, end + step),
        }),
      )
    }
  })

  const measure = useEffectEvent(() => {
    anchor.keep(list.current!, scroller.current!)
    const items = list.current!.querySelectorAll<HTMLElement>(':scope > [data-index]')
    const scale = scaleOf(list.current!)
    const isFirst = extents.learn(
      Array.from(items, (item) => [
        Number(item.dataset.index),
        item.getBoundingClientRect().height / scale,
      ]),
    )
    if (isFirst) {
      if (initialIndex > 0) showItem(initialIndex, list.current!, scroller.current!)
      // Renders again, as the heights of the placeholders have changed.
      return setDrawn({ ...drawn })
    }
    follow()
  })

  const rest = useEffectEvent(() => {
    scrolling.current = undefined
    // Items that were measured during the scroll have moved the end of the list.
    if (scrollKey.current === 'Home') scroller.current!.scrollTop = 0
    if (scrollKey.current === 'End') scroller.current!.scrollTop = scroller.current!.scrollHeight
    scrollKey.current = undefined
    follow()
  })

  const restIn = useEffectEvent((delay: number) => {
    clearTimeout(scrolling.current)
    scrolling.current = setTimeout(rest, delay)
  })

  useLayoutEffect(() => {
    scroller.current ??= scrollerOf(list.current!)
    measure()
  })

  // Ends together with the list, since the scroll container may stay, and change its size in the same frame.
  useLayoutEffect(() => {
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true, passive: true }
    // Any scroll container around the list counts.
    const scroll = ({ target }: Event) => {
      if (!(target as Node).contains(list.current)) return
      // For browsers without `scrollend`.
      restIn(500)
      // Synchronous, so that the frame that shows the new position has its items.
      flushSync(anchor.keep(list.current!, scroller.current!) ? measure : follow)
    }
    addEventListener('scroll', scroll, options)
    // Another scroll often follows at once.
    addEventListener('scrollend', () => restIn(100), options)
    const press = (event: Event) => {
      const { key, target } = event as KeyboardEvent
      const isScrollKey = (key === 'Home' || key === 'End') && !isTextField(target as Element)
      scrollKey.current = isScrollKey ? key : undefined
      // No scroll event comes if the list is there already.
      if (isScrollKey) restIn(500)
    }
    for (const type of ['keydown', 'pointerdown', 'wheel']) {
      scroller.current!.addEventListener(type, press, options)
    }
    const stopMeasuring = followSizes([scroller.current!], () => measure())
    return () => {
      listening.abort()
      stopMeasuring()
      clearTimeout(scrolling.current)
    }
  }, [anchor])

  const indices = Array.from({ length: end - first }, (_, index) => first + index)
  if (drawn.focused !== undefined) {
    const focused = drawn.focused + moved
    // With its neighbours, to which Tab leads next.
    const kept = [focused - 1, focused, focused + 1].filter(
      (index) => index >= 0 && index < itemCount,
    )
    indices.unshift(...kept.filter((index) => index < first))
    indices.push(...kept.filter((index) => index >= end))
  }
  return { list, scrolling, indices, extents }
}

/** By how many places an item has moved in the list; undefined if it is gone. */
function distanceTo(
  known: Drawn['known'],
  itemCount: number,
  itemKey: (index: number) => Key,
): number | undefined {
  if (!known) return undefined
  const farthest = Math.max(known.index, itemCount - known.index)
  for (let distance = 0; distance <= farthest; distance++) {
    for (const index of [known.index + distance, known.index - distance]) {
      if (index >= 0 && index < itemCount && itemKey(index) === known.key) {
        return index - known.index
      }
    }
  }
}
