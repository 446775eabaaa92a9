/*
 * Checks what the loading and progress indicators show while they run, stop or overflow.
 * Animations are read through the browser's own API, and polled where the styles need some frames
 * to settle.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import { ActivityIndicator } from './activity-indicator.tsx'
import { LinearProgressIndicator } from './linear-progress-indicator.tsx'
import { LoadingBar } from './loading-bar.tsx'

test('an indicator that appears later, or again, runs in phase with the others', async () => {
  const poses = () =>
    [...document.querySelectorAll('.activity-indicator')].map((indicator) =>
      indicator
        .getAnimations({ subtree: true })
        .map(({ effect }) => effect?.getComputedTiming().progress),
    )
  const areOne = () => {
    const [first, second] = poses()
    // Requiring two animations keeps an indicator without any from passing, as `every` holds for
    // an empty list. Exact equality works because both are read at the same timeline time.
    return first?.length === 2 && first.every((progress, index) => progress === second?.[index])
  }
  show(<ActivityIndicator key="first" />)
  await frames(3)
  show([<ActivityIndicator key="first" />, <ActivityIndicator key="second" />])
  await expect.poll(areOne).toBe(true)

  const first = document.querySelector<SVGElement>('.activity-indicator')!
  // Hiding an element cancels its CSS animations, and showing it starts new ones, which have to
  // join the phase again.
  first.style.display = 'none'
  await frames(3)
  first.style.display = ''
  await expect.poll(areOne).toBe(true)
})

test('the strip of a loading page leaves nothing that runs when it has gone', async () => {
  show(<LoadingBar active />)
  const strip = document.querySelector('.loading-bar')!
  expect(strip.checkVisibility()).toBe(true)
  show(<LoadingBar active={false} />)
  expect(strip.checkVisibility(), 'it grows out of sight').toBe(true)
  // `LoadingBar` keeps its elements when inactive and changes only `data-active`, so the styles
  // must both hide the strip and end its animations.
  await expect.poll(() => strip.checkVisibility()).toBe(false)
  expect(strip.getAnimations({ subtree: true })).toEqual([])
})

test('progress beyond its end is told but not drawn', async () => {
  show(<LinearProgressIndicator label="Traffic used" value={1.3} height={6} />)
  const bar = page.getByRole('progressbar', { name: 'Traffic used' })
  await expect.element(bar).toHaveAttribute('aria-valuetext', '130%')
  // The fill is clamped to 1 while the text keeps 130%, so both computed widths must be the same.
  expect(getComputedStyle(bar.element(), '::before').width).toBe(
    getComputedStyle(bar.element()).width,
  )
})
