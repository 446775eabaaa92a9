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
import { ExtentList } from './extent-list.ts'
import { ListPlace } from './list-place.ts'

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

/** Decides which items of a long list are drawn while a person scrolls, and learns how high they are. */
export function useDrawnItems(
  itemCount: number,
  itemKey: ((index: number) => Key) | undefined,
  estimate: number,
  initialIndex = 0,
) {
  const list = useRef<HTMLUListElement>(null)
  const place = useRef<ListPlace>(undefined)
  const [extents] = useState(() => new ExtentList())
  extents.resize(itemCount, estimate)

  const [drawn, setDrawn] = useState<Drawn>(() => {
    const inWindow = Math.ceil(innerHeight / estimate)
    return { first: initialIndex - inWindow, end: initialIndex + inWindow }
  })
  const moved = itemKey && drawn.known ? distanceTo(drawn.known, itemCount, itemKey) : 0
  const end = Math.max(0, Math.min(drawn.end + moved, itemCount))
  const first = Math.max(0, Math.min(drawn.first + moved, end))

  const follow = useEffectEvent(() => {
    const { top, bottom } = place.current!.view()
    if (top === bottom) return
    const inView = extents.indexForOffset(top)
    place.current!.note(inView)

    const draw = (next: Drawn) => {
      if (next.first === first && next.end === end && moved === 0) return
      const focused = list.current!.querySelector<HTMLElement>(':scope > :focus-within')
      setDrawn({
        ...next,
        focused: focused ? Number(focused.dataset.index) : undefined,
        known: itemKey && inView < itemCount ? { index: inView, key: itemKey(inView) } : undefined,
      })
    }
    const margin = (bottom - top) / 2
    const needed = {
      first: extents.indexForOffset(top - margin),
      end: Math.min(itemCount, extents.indexForOffset(bottom + margin) + 1),
    }
    if (needed.first < first || needed.end > end) {
      draw(needed)
    } else {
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
    for (const item of list.current!.querySelectorAll<HTMLElement>(':scope > [data-index]')) {
      extents.setExtent(Number(item.dataset.index), item.getBoundingClientRect().height)
    }
    follow()
  })

  useLayoutEffect(() => {
    if (place.current) {
      place.current.keep()
    } else {
      place.current = new ListPlace(list.current!)
      if (initialIndex > 0) place.current.show(initialIndex)
    }
    measure()
  })

  useEffect(() => {
    // Whatever scrolls around the list. What comes into view is drawn in the frame that shows it.
    const followNow = () => flushSync(follow)
    const options = { capture: true, passive: true }
    addEventListener('scroll', followNow, options)
    const resizes = new ResizeObserver(measure)
    resizes.observe(list.current!)
    resizes.observe(place.current!.scroller)
    return () => {
      removeEventListener('scroll', followNow, options)
      resizes.disconnect()
    }
  }, [])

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
  return { list, indices, extents }
}

/** How far an item has moved in the list; 0 when it is gone. */
function distanceTo(
  { index, key }: { index: number; key: Key },
  itemCount: number,
  itemKey: (index: number) => Key,
): number {
  for (let distance = 0; distance < itemCount; distance++) {
    for (const other of [index + distance, index - distance]) {
      if (other >= 0 && other < itemCount && itemKey(other) === key) return other - index
    }
  }
  return 0
}
