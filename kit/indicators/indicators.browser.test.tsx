import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { Theme } from '../theme/theme.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { ActivityIndicator } from './activity-indicator.tsx'
import { LinearProgressIndicator } from './linear-progress-indicator.tsx'
import { LoadingBar } from './loading-bar.tsx'

let root: Root
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('main')))
})
afterEach(() => {
  root.unmount()
  document.querySelector('main')?.remove()
})

const show = (content: ReactNode) =>
  flushSync(() => root.render(<Theme data={defaultTheme()}>{content}</Theme>))

test('what appears later, or again, moves as one with what is there', async () => {
  const poses = () =>
    [...document.querySelectorAll('.activity-indicator')].map((indicator) =>
      indicator
        .getAnimations({ subtree: true })
        .map(({ effect }) => effect?.getComputedTiming().progress),
    )
  const areOne = () => {
    const [first, second] = poses()
    expect(first).toHaveLength(2)
    expect(second).toEqual(first)
  }
  show(<ActivityIndicator key="first" />)
  await new Promise((resolve) => setTimeout(resolve, 150))
  show([<ActivityIndicator key="first" />, <ActivityIndicator key="second" />])
  await vi.waitFor(areOne)

  const first = document.querySelector<SVGElement>('.activity-indicator')!
  first.style.display = 'none'
  await new Promise((resolve) => setTimeout(resolve, 50))
  first.style.display = ''
  await vi.waitFor(areOne)
})

test('the strip of a loading page leaves nothing that runs when it has gone', async () => {
  show(<LoadingBar active />)
  const strip = document.querySelector('.loading-bar')!
  expect(strip.checkVisibility()).toBe(true)
  show(<LoadingBar active={false} />)
  expect(strip.checkVisibility(), 'it grows out of sight').toBe(true)
  await vi.waitFor(() => expect(strip.checkVisibility()).toBe(false))
  expect(strip.getAnimations({ subtree: true })).toEqual([])
})

test('progress beyond its end is told but not drawn', async () => {
  show(<LinearProgressIndicator label="Traffic used" value={1.3} height={6} />)
  const bar = page.getByRole('progressbar', { name: 'Traffic used' })
  await expect.element(bar).toHaveAttribute('aria-valuetext', '130%')
  expect(getComputedStyle(bar.element(), '::before').width).toBe(
    getComputedStyle(bar.element()).width,
  )
})
