import {
  type Key,
  startTransition,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { followSizes } from '../common/follow-sizes.ts'
import { isTextField } from '../focus/is-text-field.ts'
import { clamp } from '../motion/clamp.ts'
import { useHasArrived } from '../routes/use-route-settled.ts'
import { ExtentList } from './extent-list.ts'
import { scaleOf, scrollerOf, showItem, viewOf } from './list-view.ts'
import { WidthAnchor } from './width-anchor.ts'

/** The items from `first` up to `end`, and the one that the keyboard is in. */
interface Drawn {
  readonly first: number
  readonly end: number
  readonly focused?: number
  /** One that was in view, by which all are found again after a change of the list. */
  readonly known?: { readonly index: number; readonly key: Key }
}

/** So many items before and behind those in view are drawn in the end, and so many more at a time. */
const reach = 100
const step = 20

/** In pixels. Once some items are drawn, they tell better. */
const usualHeight = 56

/** Decides which items of a long list are drawn while a person scrolls, and learns how high they are. */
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
  /** The key that has sent the person to an end of the list. */
  const sentBy = useRef<string>(undefined)
  /** How long the list was when it told that its end is near, for as long as that is so. */
  const toldAt = useRef<number>(undefined)
  const [extents] = useState(() => new ExtentList(usualHeight))
  extents.resize(itemCount)
  const [anchor] = useState(() => new WidthAnchor())

  const [drawn, setDrawn] = useState<Drawn>(() => {
    const inWindow = Math.ceil(innerHeight / usualHeight)
    return { first: initialIndex - inWindow, end: initialIndex + inWindow }
  })
  const distance = itemKey && itemCount > 0 ? distanceTo(drawn.known, itemCount, itemKey) : 0
  const moved = distance ?? 0
  const end = clamp(drawn.end + moved, 0, itemCount)
  const first = clamp(drawn.first + moved, 0, end)

  /** Draws what has come into view, and what is around it as soon as there is time. */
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
    // Later, as the caller may change what is being drawn.
    if (isNearEnd && toldAt.current !== itemCount) queueMicrotask(onNearEnd)
    toldAt.current = isNearEnd ? itemCount : undefined

    // The way of the page into the window comes first.
    const margin = hasArrived ? halfView : 0
    const needed = {
      first: extents.indexForOffset(top - margin),
      end: Math.min(itemCount, extents.indexForOffset(bottom + margin) + 1),
    }
    if (needed.first < first || needed.end > end) {
      draw(needed)
    } else if (hasArrived && !scrolling.current) {
      const farthest = {
        first: Math.floor(needed.first / step) * step - reach,
        end: Math.ceil(needed.end / step) * step + reach,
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
      // The space for the items that aren't drawn is another now.
      return setDrawn({ ...drawn })
    }
    follow()
  })

  const rest = useEffectEvent(() => {
    scrolling.current = undefined
    // On the way there, the heights of items became known, and the end moved.
    if (sentBy.current === 'Home') scroller.current!.scrollTop = 0
    if (sentBy.current === 'End') scroller.current!.scrollTop = scroller.current!.scrollHeight
    sentBy.current = undefined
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

  useEffect(() => {
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true, passive: true }
    // Whatever scrolls around the list.
    const scroll = ({ target }: Event) => {
      if (!(target as Node).contains(list.current)) return
      // For browsers that don't tell when it is over.
      restIn(500)
      // In the frame that shows what has come into view.
      flushSync(anchor.keep(list.current!, scroller.current!) ? measure : follow)
    }
    addEventListener('scroll', scroll, options)
    // Another scroll often follows at once.
    addEventListener('scrollend', () => restIn(100), options)
    const press = (event: Event) => {
      const { key, target } = event as KeyboardEvent
      const isSent = (key === 'Home' || key === 'End') && !isTextField(target as Element)
      sentBy.current = isSent ? key : undefined
      // There may be nothing to scroll.
      if (isSent) restIn(500)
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
    // With those beside it, to which the keyboard goes next.
    const kept = [focused - 1, focused, focused + 1].filter(
      (index) => index >= 0 && index < itemCount,
    )
    indices.unshift(...kept.filter((index) => index < first))
    indices.push(...kept.filter((index) => index >= end))
  }
  return { list, scrolling, indices, extents }
}

/** How far an item has moved in the list, if it is still there. */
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
