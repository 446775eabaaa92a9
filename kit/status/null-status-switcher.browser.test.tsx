import type { ComponentProps } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type UiLocalizations, UiLocalizationsScope } from '../shell/ui-localizations.ts'
import { Theme } from '../theme/theme.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { NullStatusSwitcher } from './null-status-switcher.tsx'

const texts = { noSearchResults: 'Nothing found' } as UiLocalizations
let place: HTMLElement
let root: Root
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  place = document.body.appendChild(document.createElement('main'))
  root = createRoot(place)
})
afterEach(() => {
  root.unmount()
  place.remove()
  vi.useRealTimers()
})

function show(props: Partial<ComponentProps<typeof NullStatusSwitcher>>): void {
  flushSync(() =>
    root.render(
      <Theme data={defaultTheme()}>
        <UiLocalizationsScope value={texts}>
          <NullStatusSwitcher
            isLoading={false}
            isEmpty={false}
            loading="Loading"
            empty="Nothing yet"
            {...props}
          >
            {props.children ?? 'Lines'}
          </NullStatusSwitcher>
        </UiLocalizationsScope>
      </Theme>,
    ),
  )
}
const after = (time: number) => flushSync(() => vi.advanceTimersByTime(time))
const shown = () => place.querySelector('.null-status-switcher > :not([inert])')?.textContent
const fading = () => place.querySelector('.null-status-switcher > [inert]')?.textContent

test('a page that waits for its content shows only a long loading', () => {
  show({ isLoading: true, holdArrival: true })
  after(399)
  expect(shown()).toBeUndefined()
  after(1)
  expect(shown()).toBe('Loading')
  show({ holdArrival: true })
  expect(shown()).toBe('Lines')
  expect(fading()).toBe('Loading')
  after(150)
  expect(fading()).toBeUndefined()
  expect(vi.getTimerCount()).toBe(0)
})

test('what has loaded stays through a later loading, and gives way to the words for nothing', () => {
  show({ isLoading: true })
  expect(shown()).toBe('Loading')
  show({ isEmpty: true })
  expect(shown()).toBe('Nothing yet')
  show({ isLoading: true })
  expect(shown()).toBe('Lines')
  after(150)
  show({ isEmpty: true, isSearching: true, children: 'No lines' })
  expect(shown()).toBe('Nothing found')
  expect(fading(), 'it fades as it was').toContain('Lines')
  show({})
  expect(shown()).toBe('Lines')
})
