/*
 * Checks which view is shown and which one fades as the props change over time. Drawing again
 * keeps the component's state, so the steps of a test build on each other, and fake timers make
 * the 400 ms before a held loading view and the 150 ms of a fade exact.
 */
import type { ComponentProps } from 'react'
import { flushSync } from 'react-dom'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { texts } from '../gallery/texts.ts'
import { show } from '../testing/show.tsx'
import { NullStatusSwitcher } from './null-status-switcher.tsx'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

function showPage(props: Partial<ComponentProps<typeof NullStatusSwitcher>>): void {
  show(
    <NullStatusSwitcher
      isLoading={false}
      isEmpty={false}
      loading="Loading"
      empty="Nothing yet"
      {...props}
    >
      {props.children ?? 'Lines'}
    </NullStatusSwitcher>,
  )
}
/**
 * Without `flushSync`, the state that a timer sets might not be in the document when the next line
 * looks.
 */
const after = (time: number) => flushSync(() => vi.advanceTimersByTime(time))
/**
 * The view on its way out is `inert`, which tells the two apart. Undefined means that there is
 * none.
 */
const shown = () => document.querySelector('.null-status-switcher > :not([inert])')?.textContent
const fading = () => document.querySelector('.null-status-switcher > [inert]')?.textContent

test('a page that waits for its content shows only a long loading', () => {
  showPage({ isLoading: true, holdArrival: true })
  after(399)
  expect(shown()).toBeUndefined()
  after(1)
  expect(shown()).toBe('Loading')
  showPage({ holdArrival: true })
  expect(shown()).toBe('Lines')
  expect(fading()).toBe('Loading')
  after(150)
  expect(fading()).toBeUndefined()
  // A finished fade leaves no timer running.
  expect(vi.getTimerCount()).toBe(0)
})

test('what has loaded stays through a later loading, and gives way to the empty state', () => {
  showPage({ isLoading: true })
  expect(shown()).toBe('Loading')
  showPage({ isEmpty: true })
  expect(shown()).toBe('Nothing yet')
  showPage({ isLoading: true })
  expect(shown()).toBe('Lines')
  // Ends the fades of the loading and empty views, so that only the content can be the fading one
  // below.
  after(150)
  // The content's children change in the same step in which it starts to fade, yet it must go on
  // showing the old ones.
  showPage({ isEmpty: true, isSearching: true, children: 'No lines' })
  expect(shown()).toBe(texts.noSearchResults)
  expect(fading(), 'it fades as it was').toContain('Lines')
  // The content is still fading, so its element is taken back into use instead of a second one
  // being added.
  showPage({})
  expect(shown()).toBe('Lines')
})
