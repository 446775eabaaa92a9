/*
 * Renders `StartUp` twice with a component that can be made to throw, and checks that the message
 * depends on whether a first render had succeeded.
 */
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Device } from '../../../device/device.ts'
import { StartUp } from './start-up.tsx'

test.each([
  ['at first', true, 'Startup failed'],
  ['later', false, 'This page could not be loaded.'],
])('an app that can’t be drawn %s says so', async (_, isBrokenAtFirst, message) => {
  let isBroken = isBrokenAtFirst
  const App = () => {
    if (isBroken) throw new Error('Broken')
    return 'Home'
  }
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  const device = { system: { deviceFacts: vi.fn().mockResolvedValue({}) } } as unknown as Device
  // Each call makes a new `<App />` element. With the same element, React could skip rendering it
  // again, and the change of `isBroken` would go unnoticed.
  const draw = () =>
    root.render(<StartUp device={device} outcome={{ status: 'fulfilled', value: <App /> }} />)
  draw()
  // Once Home is visible, the component has mounted without a failure, which is what makes the
  // next error a later one.
  if (!isBroken) await expect.element(page.getByText('Home')).toBeVisible()
  isBroken = true
  draw()
  await expect.element(page.getByText(message)).toBeVisible()
})
