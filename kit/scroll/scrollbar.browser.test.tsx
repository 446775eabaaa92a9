/*
 * Drives the scrollbar with scrolling, a mouse and a finger, and checks when its thumb shows,
 * where it stands and how far it scrolls. Most tests start from `scrollTo`, whose scroller has a
 * known size, so that the expected positions can be worked out; the last one puts a sheet in a
 * navigator instead. The thumb fades by itself, so a test that needs it for longer calls `keep`
 * while it still shows.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { finger } from '../gestures/testing/finger.ts'
import { mouse } from '../gestures/testing/mouse.ts'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { showSheet } from '../sheets/show-sheet.tsx'
import { ViewScope } from '../shell/view-scope.ts'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import type { TargetPlatform } from '../theme/platform.ts'
import { defaultTheme } from '../theme/theme-data.ts'
import { Scrollbar } from './scrollbar.tsx'

/** 4000 of 4400 pixels are out of view, and a bar covers the first 52. The thumb can go 300 pixels. */
async function scrollTo(top: number, platform: TargetPlatform, scrollbar = '') {
  show(
    <div style={{ position: 'fixed', inset: '0 auto auto 0', width: 300 }}>
      <div>
        <div className="scroller" style={{ height: 400, overflow: 'auto', scrollPaddingTop: 52 }}>
          <div style={{ height: 4400 }} />
        </div>
      </div>
      <p style={{ margin: 0 }}>Elsewhere</p>
      <Scrollbar />
    </div>,
    { ...defaultTheme(), platform },
  )
  const scroller = document.querySelector<HTMLElement>('.scroller')!
  // Set before the hover and the scroll, because the scrollbar reads this style when it decides
  // whether to show.
  scroller.style.setProperty('--scrollbar', scrollbar)
  // Another test may have left the mouse anywhere.
  await userEvent.hover(scroller)
  // The hover counts as use of the scroller, so this scroll isn't ignored. With a `top` of 0 there
  // is no scroll event, and only the hover can bring the thumb.
  scroller.scrollTop = top
  await frames(5)
  const thumb = document.querySelector('.scrollbar')!
  // Without the option, a thumb with `visibility: hidden` would still count as visible.
  const isShown = () => thumb.checkVisibility({ visibilityProperty: true })
  /** Keeps the scrollbar visible, however slow the machine is. */
  const keep = () => thumb.getAnimations()[0]!.pause()
  return { scroller, isShown, keep, at: () => thumb.getBoundingClientRect() }
}

test('shows the scroll position, and fades a little later', async () => {
  const { isShown, at } = await scrollTo(2000, 'linux')
  expect(isShown()).toBe(true)
  // Halfway, 2000 of 4000, puts the thumb 150 of its 300 pixels below the bar of 52. Its height is
  // what remains: 400 - 52 - 300 = 48.
  expect(at()).toMatchObject({ top: 52 + 150, height: 48, right: 300 })
  await expect.poll(isShown).toBe(false)
})

test('does not appear on content that scrolls by itself while a person uses something else', async () => {
  const { scroller, isShown } = await scrollTo(0, 'linux')
  await userEvent.hover(page.getByText('Elsewhere'))
  await expect.poll(isShown).toBe(false)
  // The paragraph was used last and lies outside the scroller, so this scroll brings no thumb.
  scroller.scrollTop = 2000
  await frames(5)
  expect(isShown()).toBe(false)
})

test.each<[TargetPlatform, scrollbar: string, shown: boolean]>([
  ['linux', '', true],
  ['linux', 'never', false],
  ['android', '', false],
  ['android', 'always', true],
])('on %s something whose style says "%s" has a bar: %s', async (platform, scrollbar, shown) => {
  const { isShown } = await scrollTo(2000, platform, scrollbar)
  expect(isShown()).toBe(shown)
})

// Each 48 pixels aside halve the speed, three times at most: 60 gives one step and 1/2, 200 gives
// four, capped at three, and 1/8. A mouse platform ignores the distance.
test.each<[TargetPlatform, sideways: number, share: number]>([
  ['android', 0, 1],
  ['android', 60, 1 / 2],
  ['android', 200, 1 / 8],
  ['linux', 200, 1],
])(
  'on %s a drag %i pixels beside the bar scrolls %f of the way',
  async (platform, sideways, share) => {
    const { scroller, keep, at } = await scrollTo(1000, platform, 'always')
    keep()
    const x = at().right - 5
    const y = at().top + 20
    await finger.press(x, y)
    await finger.moveTo(x - 10, y)
    await finger.moveTo(x - sideways, y)
    // Measured after the sideways moves, so that only the 90 pixels down count, at the rate
    // already reached.
    const before = { scrolled: scroller.scrollTop, top: at().top }
    await finger.moveTo(x - sideways, y + 90)
    // At a share of 1/2, 90 pixels scroll 600 instead of 1200, and the thumb moves 45. The
    // precision of -1 allows an error of up to 5 pixels.
    expect(scroller.scrollTop - before.scrolled).toBeCloseTo((90 / 300) * 4000 * share, -1)
    await expect.poll(() => at().top - before.top).toBeCloseTo(90 * share, 0)
    await finger.lift()
  },
)

test('comes back to a mouse on its track, and is taken there', async () => {
  const { scroller, isShown } = await scrollTo(0, 'linux')
  await expect.poll(isShown).toBe(false)
  // The press centres the thumb on the mouse: (174 - 24) / 300 * 4000 = 2000. Of the 80 pixels
  // drawn after it, the expected 220 counts 70.
  await mouse.draw({ x: 294, y: 52 + 24 + 150 }, { x: 294, y: 52 + 24 + 230 })
  await mouse.lift()
  expect(scroller.scrollTop).toBeCloseTo((220 / 300) * 4000, -1)
})

test.each<[string, (around: HTMLElement) => void]>([
  ['moves', (around) => around.style.setProperty('translate', '-100px')],
  ['is covered', (around) => around.toggleAttribute('inert')],
  ['goes', (around) => around.style.setProperty('display', 'none')],
])('goes at once when its page %s', async (_, change) => {
  const { scroller, isShown, keep } = await scrollTo(2000, 'linux')
  // With the fade paused, waiting alone can't make the thumb go, so the poll passes only because
  // of the change.
  keep()
  change(scroller.parentElement!)
  await expect.poll(isShown).toBe(false)
})

test('stays away from the content of a sheet until that is at its top stop', async () => {
  const navigator = new BaseNavigator()
  show(
    <ViewScope value="mobile">
      <div style={{ position: 'fixed', inset: 0, height: 600 }}>
        <Navigator navigator={navigator}>First page</Navigator>
      </div>
      <Scrollbar />
    </ViewScope>,
    { ...defaultTheme(), platform: 'linux' },
  )
  void showSheet(navigator, () => <div style={{ minHeight: 2000 }}>Content</div>)
  await expect.poll(() => navigator.top.isSettled).toBe(true)
  const showsOnTrack = async () => {
    // Leaves the track first, so that each repeat of the poll points at it anew.
    await mouse.moveTo(100, 500)
    await mouse.moveTo(innerWidth - 12, 500)
    return document.querySelector('.scrollbar')!.checkVisibility({ visibilityProperty: true })
  }
  // The route is settled, yet a sheet that isn't at its top stop doesn't count as in place.
  expect(await showsOnTrack()).toBe(false)
  await userEvent.wheel(page.getByRole('dialog'), { delta: { y: 100 } })
  await expect.poll(showsOnTrack).toBe(true)
})
