import { type ReactNode, StrictMode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { StateContainer } from './container.ts'
import { hold, load } from './provide.ts'
import type { Scope } from './scope.ts'
import { StateContext, useContainer, useProvider } from './use-provider.ts'

let state: StateContainer
let place: HTMLElement
let root: Root
beforeEach(() => {
  state = new StateContainer()
  place = document.body.appendChild(document.createElement('main'))
  root = createRoot(place)
})
afterEach(() => {
  root.unmount()
  place.remove()
  state.dispose()
})

const show = (screen: ReactNode) =>
  root.render(
    <StrictMode>
      <StateContext value={state}>{screen}</StateContext>
    </StrictMode>,
  )
const shown = page.getByRole('main')

test('21: a screen is drawn again only when its part differs', async () => {
  const setting = hold({ locale: 'en', theme: { color: 1, dark: false } })
  const drawn = vi.fn()
  function Part({ of }: { of: 'locale' | 'theme' }) {
    const part = useProvider(setting, (value) => ({ [of]: value[of] }))
    drawn()
    return JSON.stringify(part)
  }
  show(<Part of="theme" />)
  await expect.element(shown).toHaveTextContent('{"theme":{"color":1,"dark":false}}')
  drawn.mockClear()

  state.notifier(setting).update((value) => ({ locale: 'fr', theme: { ...value.theme } }))
  await new Promise(requestAnimationFrame)
  expect(drawn).not.toHaveBeenCalled()

  state.notifier(setting).update((value) => ({ ...value, theme: { color: 2, dark: false } }))
  await expect.element(shown).toHaveTextContent('{"theme":{"color":2,"dark":false}}')

  show(<Part of="locale" />)
  await expect.element(shown).toHaveTextContent('{"locale":"fr"}')
})

test('12, 13: a screen keeps its state while it is shown, and starts afresh on the next visit', async () => {
  const taps = hold(0, { keepAlive: false })
  const end = vi.fn()
  const start = vi.fn(async ({ onDispose }: Scope) => {
    onDispose(end)
    return 'loaded'
  })
  const loaded = load(start)
  function Counter() {
    const { notifier } = useContainer()
    return (
      <button type="button" onClick={() => notifier(taps).update((count) => count + 1)}>
        {useProvider(loaded).value}, {useProvider(taps)}
      </button>
    )
  }
  const button = page.getByRole('button')
  for (const visit of [1, 2]) {
    show(<Counter />)
    await expect.element(button).toHaveTextContent('loaded, 0')
    await button.click()
    show(<Counter key="another" />)
    await button.click()
    await expect.element(button).toHaveTextContent('loaded, 2')
    expect(start).toHaveBeenCalledTimes(visit)
    show('elsewhere')
    await expect.element(shown).toHaveTextContent('elsewhere')
    await expect.poll(() => end.mock.calls).toHaveLength(visit)
  }
})
