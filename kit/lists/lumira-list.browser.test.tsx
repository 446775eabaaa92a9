/*
 * Mounts LumiraList in a real browser, in a scroll container 500 pixels high that each test gets
 * anew, and judges it by where its buttons lie on the screen. Tests render with `show`, move with
 * `scrollTo` and read the view with `seen`, which itself fails on a blank at either edge. The
 * list's timers are fake, so after a scroll it counts as scrolling until `rest` advances them, and
 * only then draws the items around the view.
 */
import { type ComponentProps, useLayoutEffect } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { clamp } from '../motion/clamp.ts'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { frames } from '../testing/frames.ts'
import { LumiraList } from './lumira-list.tsx'

let view: HTMLElement
let root: Root
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  view = document.body.appendChild(document.createElement('main'))
  view.style.cssText = 'height: 500px; width: 300px; overflow: auto'
  root = createRoot(view)
})
afterEach(() => {
  // Unmounts while the timers are still fake, so that the list clears its timer on the clock that
  // set it.
  root.unmount()
  view.remove()
  vi.useRealTimers()
})

/** The height of each numbered button in pixels. */
const heightOf = (number: number) => 40 + (number % 3) * 20
/**
 * Heights repeat as 40, 60 and 80, so three items take 180 pixels where the list at first assumes
 * 3 × 56 = 168. Positions would shift as items are measured if nothing made up for it.
 */
const buttonOf = (number: number) => (
  <button type="button" style={{ height: heightOf(number) }}>
    {number}
  </button>
)
const show = (props: Partial<ComponentProps<typeof LumiraList>> & { itemCount: number }) =>
  flushSync(() => root.render(<LumiraList itemBuilder={buttonOf} {...props} />))

const buttons = () => [...view.querySelectorAll('button')]
const isInView = (button: Element) => {
  const { top, bottom } = button.getBoundingClientRect()
  return bottom > view.getBoundingClientRect().top && top < view.getBoundingClientRect().bottom
}
/** The numbers in view and where they are, which must leave no gap. */
const seen = () => {
  const inView = buttons().filter(isInView)
  const { top, bottom } = view.getBoundingClientRect()
  expect(inView[0]!.getBoundingClientRect().top).toBeLessThanOrEqual(top)
  expect(inView.at(-1)!.getBoundingClientRect().bottom).toBeGreaterThanOrEqual(bottom)
  return inView.map(
    (button) => [Number(button.textContent), button.getBoundingClientRect().top] as const,
  )
}
const scrollTo = async (top: number) => {
  // The position changes at once, but the scroll event that the list follows comes only with the
  // next frame.
  view.scrollTop = top
  await frames()
}

/** Ends the scrolling, and waits until a hundred items before and behind the view are drawn, or all that there are. */
async function rest() {
  await frames(2)
  // Covers the list's longest delay, 500 ms after a scroll event. The frames before it let pending
  // events set their timers first.
  vi.advanceTimersByTime(500)
  const isAllNearDrawn = () => {
    const items = [...view.querySelectorAll('[data-index]')]
    const drawn = new Set(items.map(({ ariaPosInSet }) => Number(ariaPosInSet)))
    const inView = items.filter(isInView).map(({ ariaPosInSet }) => Number(ariaPosInSet))
    // Positions count from 1. With items 5 to 13 of 15 in view, the ends -95 and 113 are clamped
    // to 1 and 15.
    const ends = [inView[0]! - 100, inView.at(-1)! + 100]
    return ends.every((end) => drawn.has(clamp(end, 1, Number(items[0]!.ariaSetSize))))
  }
  await expect.poll(isAllNearDrawn).toBe(true)
  await frames(2)
}

it('fills the view of a sheet that is drawn smaller, however far it is scrolled', async () => {
  // A scroll of 100,000 pixels moves the list only 90,000 on the screen, so unscaled offsets would
  // pick items far too early.
  view.style.scale = '0.9'
  show({ itemCount: 5000 })
  for (const top of [300, 100_000, 40_000]) {
    await scrollTo(top)
    seen()
  }
})

it('shows what is scrolled to in the same frame, and holds only a few of many items', async () => {
  show({ itemCount: 50_000 })
  for (const top of [0, 300, 1_000_000, 400_000, 400_200, 399_000, 10]) {
    await scrollTo(top)
    seen()
  }
  await rest()
  // Near the top nothing lies before the view, so about 120 items remain: those within half a
  // view, rounded up to 20, and a hundred more.
  expect(buttons().length).toBeLessThan(300)
})

/** With the browser's own scroll anchoring, and without. */
const anchorings = ['auto', 'none']

it.each(anchorings)('keeps its place while heights above become known (%s)', async (anchoring) => {
  view.style.overflowAnchor = anchoring
  show({ itemCount: 50_000 })
  await scrollTo(1_000_000)
  await rest()
  for (let turn = 0; turn < 40; turn++) {
    const before = new Map(seen())
    // Starts from the current position, which may have been corrected meanwhile. Forty turns make
    // 8000 pixels, about 133 items, and so lead past the hundred that `rest` waited for.
    await scrollTo(view.scrollTop - 200)
    for (const [number, top] of seen()) {
      if (before.has(number)) expect(top - before.get(number)!).toBeCloseTo(200, 0)
    }
  }
})

it.each(anchorings.flatMap((anchoring) => [15, 5000].map((count) => [anchoring, count] as const)))(
  'keeps its place while items come and go above (%s, %i items)',
  async (anchoring, count) => {
    view.style.overflowAnchor = anchoring
    const showNumbers = (numbers: number[]) =>
      show({
        itemCount: numbers.length,
        // The key stays while the index shifts: with 1000 newer items above, number 5 moves from
        // index 5 to 1005.
        itemKey: (index) => numbers[index]!,
        itemBuilder: (index) => buttonOf(numbers[index]!),
      })
    const numbers = Array.from({ length: count }, (_, index) => index)
    showNumbers(numbers)
    // For 15 items this is 300 of 900 pixels. Numbers 0 to 4 end at 280, so removing 0 to 2 later
    // takes away nothing in view.
    await scrollTo(count * 20)
    await rest()
    const before = seen()
    const newer = Array.from({ length: 1000 }, (_, index) => 10_000 + index)
    for (const changed of [[...newer, ...numbers], numbers.slice(count / 5), numbers]) {
      showNumbers(changed)
      // Checked before a frame can show a jump, and again at rest, when more heights are measured.
      expect(seen()).toEqual(before)
      await rest()
      expect(seen()).toEqual(before)
    }
    // At the very top there is no place to keep, so newer items come into view.
    await scrollTo(0)
    showNumbers([...newer, ...numbers])
    expect(seen()[0]![0]).toBe(10_000)
  },
)

it('keeps the focused item when it is scrolled away, and scrolls to both ends by keys', async () => {
  show({ itemCount: 50_000 })
  await userEvent.tab()
  await userEvent.tab()
  expect(document.activeElement).toHaveTextContent('1')
  await scrollTo(1_000_000)
  await rest()
  expect(document.activeElement).toHaveTextContent('1')
  // The focused item is kept with its neighbours, so number 0 is there to take the focus.
  await userEvent.tab({ shift: true })
  expect(document.activeElement).toHaveTextContent('0')
  expect(seen()[0]![0]).toBe(0)

  await userEvent.keyboard('{End}')
  await expect.poll(() => buttons().at(-1)?.textContent).toBe('49999')
  const { bottom } = view.getBoundingClientRect()
  await expect.poll(() => buttons().at(-1)?.getBoundingClientRect().bottom).toBe(bottom)
  await userEvent.keyboard('{Home}')
  await expect.poll(() => view.scrollTop).toBe(0)
})

it('begins with an item in view, also when it is hidden at first', async () => {
  view.style.display = 'none'
  show({ itemCount: 50_000, initialIndex: 30_000 })
  await frames()
  view.style.display = ''
  await expect.poll(() => buttons().some(isInView)).toBe(true)
  // The list aims 0.4 × (500 - 40) = 184 pixels below the view's top, so other numbers come first.
  expect(seen().map(([number]) => number)).toContain(30_000)
})

it.each(anchorings)(
  'keeps its end, or else the first whole item, through other widths (%s)',
  async (anchoring) => {
    view.style.overflowAnchor = anchoring
    show({
      itemCount: 2000,
      // Without a scrollbar, button 0 is 40 + 100 - 60 = 80 pixels high at a width of 300, and 110
      // at 150.
      itemBuilder: (index) => (
        <button type="button" style={{ height: `calc(${heightOf(index)}px + 100px - 20cqw)` }}>
          {index}
        </button>
      ),
    })
    // Makes `cqw` follow the width of this element; otherwise it would follow the viewport.
    view.style.containerType = 'inline-size'
    const keepsThroughWidths = async (place: () => unknown) => {
      await rest()
      const before = place()
      for (const width of [150, 480, 200, 300]) {
        view.style.width = `${width}px`
        await frames()
        await rest()
        expect(place()).toEqual(before)
      }
    }
    await scrollTo(100_000)
    const { top, bottom } = view.getBoundingClientRect()
    await rest()
    // Scrolls until the first item in view shows only in part.
    await scrollTo(view.scrollTop + seen()[1]![1] - top - 10)
    // This item now begins 10 pixels below the view's top. The cut one before it changes its
    // height, so its top can't stay.
    await keepsThroughWidths(() => seen()[1])
    const end = () => [
      buttons().at(-1)!.textContent,
      buttons().at(-1)!.getBoundingClientRect().bottom,
    ]
    // Scrolls repeatedly, as items measured near the end move the end.
    await expect.poll(() => scrollTo(view.scrollHeight).then(end)).toEqual(['1999', bottom])
    await keepsThroughWidths(end)
  },
)

it('tells once that its end is near, and again when more items have not taken it away', async () => {
  const onNearEnd = vi.fn()
  const toldWith = async (itemCount: number) => {
    show({ itemCount, onNearEnd })
    await frames(2)
    return onNearEnd.mock.calls.length
  }
  // Five items take 280 pixels and ten take 580, both within the view's 500 and the half view of
  // 250 beyond.
  expect([await toldWith(5), await toldWith(5), await toldWith(10)]).toEqual([1, 1, 2])
  // Forty items take 2380 pixels, so the end is far and the stored count is cleared. At 1700 the
  // reach is 2450, which calls once more.
  expect(await toldWith(40)).toBe(2)
  await scrollTo(1700)
  await scrollTo(1800)
  expect(await toldWith(40)).toBe(3)
})

it('draws only what is in view until its page has come in', async () => {
  const navigator = new BaseNavigator()
  flushSync(() => root.render(<Navigator navigator={navigator}>Home</Navigator>))
  void navigator.push(() => (
    <div style={{ height: '100%', overflow: 'auto' }}>
      <LumiraList itemCount={5000} itemBuilder={buttonOf} />
    </div>
  ))
  let onItsWay = 0
  navigator.top.presence.follow(() => {
    onItsWay = Math.max(onItsWay, buttons().length)
  })
  await expect.poll(() => buttons().length).toBeGreaterThan(100)
  // For a window 900 pixels high the limit is 18, and the first render takes 900 / 56, rounded up
  // to 17.
  expect(onItsWay).toBeLessThan(innerHeight / 50)
})

it('gives each item the same height, but more to one that needs it for large text', () => {
  show({ itemCount: 3, itemExtent: 70 })
  expect([...view.querySelectorAll('li')].map(({ offsetHeight }) => offsetHeight)).toEqual([
    70, 70, 80,
  ])
})

it('no longer follows the size of its scroll container once it is gone', async () => {
  const followed = new Set<object>()
  class Observer {
    observe = () => followed.add(this)
    disconnect = () => followed.delete(this)
  }
  vi.stubGlobal('ResizeObserver', Observer)
  onTestFinished(() => void vi.unstubAllGlobals())
  show({ itemCount: 3 })
  await frames(2)
  expect(followed.size).toBeGreaterThan(0)
  const left: number[] = []
  const Successor = () => {
    // React runs the removed list's layout cleanups before this effect. A cleanup in a passive
    // effect would come too late.
    useLayoutEffect(() => void left.push(followed.size), [])
    return null
  }
  flushSync(() => root.render(<Successor />))
  expect(left).toEqual([0])
})
