/*
 * Checks a navigator together with the real history of the browser, the focus and a finger. Each
 * open page adds a step to the history, and so does a layer within a page or a guard on the first
 * one, so most tests wait for `historyDepth` before they go back. The browser's steps arrive later
 * than the calls that cause them, which is why the tests poll or wait for `popstate`. Before each
 * test a new app is shown and the history has to come to rest.
 */
import type { ReactNode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { finger } from '../gestures/testing/finger.ts'
import { ViewScope } from '../shell/view-scope.ts'
import { BackLayerScope } from './back-layer-scope.tsx'
import { BaseNavigator } from './base-navigator.tsx'
import { Navigator } from './navigator.tsx'
import { PopGuard } from './pop-guard.tsx'
import { useNavigator } from './route-context.ts'
import { historyDepth, untilHistoryRests } from './testing/history.ts'

let navigator: BaseNavigator
let root: Root
beforeEach(async () => {
  open()
  // Steps left over from the test before would otherwise be counted in this one.
  await untilHistoryRests()
})
afterEach(() => root.unmount())

/** Shows the first page of an app that has just been started. */
function open(): void {
  navigator = new BaseNavigator()
  root = createRoot(document.body.appendChild(document.createElement('div')))
  showFirst(<List name="Home" />)
}

/**
 * Can be called again to replace the first page, while the navigator and its routes stay.
 */
function showFirst(first: ReactNode): void {
  root.render(
    <ViewScope value="mobile">
      <Navigator navigator={navigator}>{first}</Navigator>
    </ViewScope>,
  )
}

/** A page that scrolls, with a button at its end. */
function List({ name }: { name: string }) {
  return (
    <div style={{ height: '100%', overflow: 'auto' }}>
      <div style={{ height: 2000 }}>{name}</div>
      <button type="button">Below {name}</button>
    </div>
  )
}

/**
 * When a whole panel has the focus, this is all of its text, such as "SecondBelow Second".
 */
const focused = () => document.activeElement?.textContent

test('the browser’s way back closes page after page and leads to where one was', async () => {
  const below = page.getByRole('button', { name: 'Below Home' })
  // The click scrolls the button into view and focuses it. Both the scroll position and the focus
  // must be there again at the end.
  await userEvent.click(below)
  const { scrollTop } = below.element().parentElement!
  expect(scrollTop).toBeGreaterThan(0)

  const first = navigator.push<string>((answer) => (
    <button type="button" onClick={() => answer('chosen')}>
      Choose
    </button>
  ))
  await expect.element(page.getByRole('button', { name: 'Choose' })).toBeVisible()
  const second = navigator.push(() => <List name="Second" />)
  await expect.element(page.getByText('Below Second')).toBeInTheDocument()
  await expect.poll(historyDepth).toBe(2)
  // The first page stays in the document but is inert while others cover it.
  expect(below.element().closest('[inert]')).not.toBe(null)

  // A page that the browser closes answers null, whereas the first one passes on what its button
  // chose.
  history.back()
  expect(await second).toBe(null)
  await userEvent.click(page.getByRole('button', { name: 'Choose' }))
  expect(await first).toBe('chosen')
  await expect.poll(() => [historyDepth(), focused()]).toEqual([0, 'Below Home'])
  expect(below.element().parentElement!.scrollTop).toBe(scrollTop)
  await expect.poll(() => navigator.routes).toHaveLength(1)
})

test('the browser goes back only when screen readers have heard where the focus has gone', async () => {
  await userEvent.click(page.getByRole('button', { name: 'Below Home' }))
  const closing = new Promise<number>((resolve) => {
    navigation.addEventListener('navigate', ({ navigationType, timeStamp }) => {
      // Pushing a page can cause a `navigate` event too, so only a traversal counts.
      if (navigationType === 'traverse') resolve(timeStamp)
    })
  })
  void navigator.push(() => <List name="Second" />)
  await expect.poll(() => [historyDepth(), focused()]).toEqual([1, 'SecondBelow Second'])
  const returned = new Promise<number>((resolve) => {
    addEventListener('focusin', ({ timeStamp }) => resolve(timeStamp), { once: true })
  })
  void navigator.goBack()
  // The focus comes back to the first page more than 200 milliseconds before the browser takes its
  // step.
  expect((await closing) - (await returned)).toBeGreaterThan(200)
})

test('a step back that follows another at once closes the next page', async () => {
  void navigator.push(() => 'First')
  void navigator.push(() => 'Second')
  await expect.poll(historyDepth).toBe(2)
  void navigator.goBack()
  history.back()
  // Only one `popstate` is awaited, and by then both pages must be closed: one by `goBack`, the
  // other by the browser.
  await new Promise((arrive) => addEventListener('popstate', arrive, { once: true }))
  expect(navigator.top).toBe(navigator.first)
})

test('a reload right after a page has closed isn’t cancelled by a step back', async () => {
  void navigator.push(() => 'First')
  await expect.poll(historyDepth).toBe(1)
  // Faked only once the history has its step, so that the second below passes at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const traverse = vi.spyOn(navigation, 'traverseTo')
  // Timers that still wait on the fake clock are run before the real ones return, after the spy
  // has been removed.
  onTestFinished(() => {
    traverse.mockRestore()
    vi.runAllTimers()
    vi.useRealTimers()
  })
  void navigator.goBack()
  // Only announces a reload. The page itself stays, so that the test can go on.
  dispatchEvent(new Event('beforeunload'))
  vi.advanceTimersByTime(1000)
  expect(traverse).not.toHaveBeenCalled()
})

test('a page that is loaded anew begins where the way back leads out of it', async () => {
  void navigator.push(() => 'First')
  void navigator.push(() => 'Second')
  await expect.poll(historyDepth).toBe(2)
  // Stands in for a reload: the app is gone, but the two steps remain in the history of the
  // browser.
  root.unmount()
  open()
  // The new navigator has only its first page, so its history must begin at 0 again.
  await expect.poll(historyDepth).toBe(0)
  void navigator.push(() => 'Third')
  await expect.poll(historyDepth).toBe(1)
})

test('the way back ends what is open within a page, and asks before it leaves the page', async () => {
  const guard = vi.fn<() => boolean>()
  const endSearch = vi.fn<() => void>()
  const pushed = navigator.push(() => (
    <PopGuard guard={guard}>
      <BackLayerScope onExit={endSearch} />
    </PopGuard>
  ))
  // One step is for the page, the other for the layer within it.
  await expect.poll(historyDepth).toBe(2)
  history.back()
  await expect.poll(() => endSearch).toHaveBeenCalledOnce()
  // The first step back only ends the search; the page isn't leaving yet, so nothing is asked.
  expect(guard).not.toHaveBeenCalled()

  guard.mockReturnValue(false)
  history.back()
  await expect.poll(() => guard).toHaveBeenCalledOnce()
  // The browser has already gone back when the guard refuses, so the step has to be added again.
  await expect.poll(historyDepth, { message: 'the step back is there again' }).toBe(1)
  guard.mockReturnValue(true)
  history.back()
  expect(await pushed).toBe(null)
})

test('every guard of the first page hears of the way back, one question at a time, and the page stays', async () => {
  // Stays open until `resolve` is called, which keeps the first question unanswered for as long as
  // the test needs.
  const { promise: answer, resolve } = Promise.withResolvers<boolean>()
  const outer = vi.fn(() => answer)
  const inner = vi.fn(() => true)
  // Without `second`, the inner `PopGuard` has no guard to ask.
  const showGuarded = (second?: () => boolean) =>
    showFirst(
      <PopGuard guard={outer}>
        <PopGuard guard={second}>Home</PopGuard>
      </PopGuard>,
    )
  const goBack = async () => {
    // A guarded first page keeps one step in the history, and it must be there before the browser
    // can go back.
    await expect.poll(historyDepth).toBe(1)
    history.back()
    await new Promise((arrive) => addEventListener('popstate', arrive, { once: true }))
  }
  const asked = () => [outer.mock.calls.length, inner.mock.calls.length]
  showGuarded()
  await goBack()
  await goBack()
  // The second step back came while the outer guard was still being asked, so it raised no further
  // question.
  expect(asked()).toEqual([1, 0])
  resolve(true)
  showGuarded(inner)
  await expect.poll(() => navigator.first.guards).toHaveLength(2)
  await goBack()
  // The outer guard agrees at once now, as its promise is resolved, and then the inner one is
  // asked.
  await expect.poll(asked).toEqual([2, 1])
  showGuarded()
  await expect.poll(() => navigator.first.guards).toHaveLength(1)
  await goBack()
  await expect.poll(asked).toEqual([3, 1])
  // Every guard has agreed, yet a first page has nowhere to go.
  expect(navigator.first.isLeaving).toBe(false)
  showFirst('Home')
  await expect.poll(historyDepth, { message: 'without a guard the way back leads out' }).toBe(0)
})

test('a finger draws a page back, and scrolls it', async () => {
  const pushed = navigator.push(() => <List name="Drawn" />)
  const { presence } = navigator.top
  await expect.poll(() => presence.value).toBe(1)
  // Draws by a share of the window's width and by `y` pixels. Returns how far the page was out
  // before the finger was lifted.
  const draw = async (x: number, y: number) => {
    await finger.draw({ x: 50, y: 300 }, { x: 50 + innerWidth * x, y: 300 + y })
    const drawn = 1 - presence.value
    await finger.lift()
    return drawn
  }
  // Slowly drawn by 0.4 widths, the page stays below the limit for leaving and springs back.
  expect(await draw(0.4, 20)).toBeGreaterThan(0.2)
  await expect.poll(() => presence.value, { message: 'not far enough' }).toBe(1)
  expect(navigator.top.presence).toBe(presence)
  // This one goes mostly upward, so it scrolls the list and the page doesn't move at all.
  expect(await draw(0.2, -200)).toBe(0)
  const list = page.getByText('Drawn').first().element().parentElement!
  await expect.poll(() => list.scrollTop).toBeGreaterThan(0)
  await draw(0.8, 20)
  expect(await pushed).toBe(null)
})

test('on a phone, a tab opens its pages over everything, and what it had open ends with it', async () => {
  const tab = new BaseNavigator()
  const Opener = () => {
    const nearest = useNavigator()
    return (
      <button type="button" onClick={() => void nearest.push(() => 'Over the tabs')}>
        Open
      </button>
    )
  }
  showFirst(
    <Navigator navigator={tab}>
      <Opener />
    </Navigator>,
  )
  await userEvent.click(page.getByRole('button', { name: 'Open' }))
  // The page went to the outer navigator, although the button is inside the nested one.
  expect([navigator.routes.length, tab.routes.length]).toEqual([2, 1])
  // Pushed to the nested navigator directly, as the button can't do that on a phone.
  const within = tab.push(() => 'In the tab')
  await expect.poll(historyDepth).toBe(2)
  showFirst('No tabs')
  // Removing the nested navigator clears it, which ends its page with null.
  expect(await within).toBe(null)
  // The step that remains belongs to the page over the tabs.
  await expect.poll(historyDepth).toBe(1)
})
