/*
 * Runs `useThemeCrossFade` in a real browser, through a small component that prints the theme it
 * was handed. The tests render one theme after another into the same root, then look at what the
 * page holds before, during or after the view transition. Where a fade is expected, a spy lets the
 * call through and keeps the transition it returned, whose `ready` and `finished` promises set the
 * pace.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mixColors } from '../color/adjust-color.ts'
import { seededColorScheme } from '../color/color-scheme.ts'
import { show } from '../testing/show.tsx'
import { useThemeCrossFade } from './cross-fade.ts'
import { type ThemeData, themeData } from './theme-data.ts'

/**
 * Makes a new object with each call, so two light themes are equal in content without being
 * identical.
 */
const themeOf = (brightness: 'light' | 'dark') =>
  themeData(seededColorScheme(brightness, 0xff2266dd, 'soft'))

function Shown({ theme }: { theme: ThemeData }) {
  const { brightness, surface } = useThemeCrossFade(theme).colorScheme
  return (
    <p id="shown" data-surface={surface}>
      {brightness}
    </p>
  )
}

const shown = () => document.querySelector('#shown')!.textContent

// A spy left in place would keep its recorded calls, and `results[0]` in the next test would be a
// fade of the one before.
afterEach(() => {
  vi.restoreAllMocks()
})

test('another theme fades in from a picture of the old one; the first and an equal one do not', async () => {
  const start = vi.spyOn(document, 'startViewTransition')
  show(<Shown theme={themeOf('light')} />)
  show(<Shown theme={themeOf('light')} />)
  expect(start).not.toHaveBeenCalled()

  show(<Shown theme={themeOf('dark')} />)
  expect(shown()).toBe('light')
  const fade = start.mock.results[0]!.value as ViewTransition
  await fade.ready
  expect(shown()).toBe('dark')
  const durations = document.getAnimations().map(({ effect }) => effect!.getTiming().duration)
  // The set folds the animations of the transition into one value, so a single one of another
  // length fails.
  expect(new Set(durations)).toEqual(new Set([200]))
  await fade.finished
})

test('a theme that is taken back before its fade begins never shows', async () => {
  const start = vi.spyOn(document, 'startViewTransition')
  // All three renders end before the browser calls back for the dark theme. By then the effect's
  // cleanup has cleared `isWanted`, and the callback changes nothing.
  for (const brightness of ['light', 'dark', 'light'] as const)
    show(<Shown theme={themeOf(brightness)} />)
  await (start.mock.results[0]!.value as ViewTransition).finished
  expect(shown()).toBe('light')
})

test('a change in the middle of a fade sets out from the colours on the screen', async () => {
  const start = vi.spyOn(document, 'startViewTransition')
  const [light, dark] = [themeOf('light'), themeOf('dark')]
  const surface = () => Number(document.querySelector<HTMLElement>('#shown')!.dataset.surface)
  show(<Shown theme={light} />)
  show(<Shown theme={dark} />)
  await (start.mock.results[0]!.value as ViewTransition).ready
  // 150 of 200 milliseconds is a progress of 0.75, the share of dark in the mix expected below.
  for (const animation of document.getAnimations()) animation.currentTime = 150
  show(<Shown theme={light} />)
  // No wait is needed: the layout effect sets the mixed theme within the flush that `show` makes.
  expect(surface()).toBe(mixColors(light.colorScheme.surface, dark.colorScheme.surface, 0.75))
  await (start.mock.results[1]!.value as ViewTransition).finished
  expect(surface()).toBe(light.colorScheme.surface)
})

test.each([
  ['a hidden page', () => vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)],
  [
    'reduced motion',
    () => vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList),
  ],
])('with %s the theme changes at once', (_, arrange) => {
  show(<Shown theme={themeOf('light')} />)
  // Comes after the first render, so that only the change of theme meets the mock.
  arrange()
  show(<Shown theme={themeOf('dark')} />)
  expect(shown()).toBe('dark')
})
