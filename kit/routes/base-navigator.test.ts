/*
 * Checks how long a page waits for loading, and what a failing guard can stop.
 */
import { expect, test, vi } from 'vitest'
import { BaseNavigator } from './base-navigator.tsx'

test('a page waits a moment for what it is loading, and then comes without it', async () => {
  vi.useFakeTimers()
  const comesAfter = async (loading: number) => {
    const navigator = new BaseNavigator()
    void navigator.push(() => null)
    // `hold()` is called at once; what it returns ends the hold after `loading` ms. A hold of 50
    // ms delays the page by 50, one of 1000 by just 200.
    setTimeout(navigator.top.hold(), loading)
    const begin = Date.now()
    const ready = navigator.top.whenReady().then(() => Date.now() - begin)
    await vi.advanceTimersByTimeAsync(5000)
    return await ready
  }
  expect(await comesAfter(50)).toBe(50)
  expect(await comesAfter(1000)).toBe(200)
  vi.useRealTimers()
})

test('a guard that fails holds nobody back', async () => {
  const navigator = new BaseNavigator()
  void navigator.push(() => null)
  navigator.top.addGuard(() => {
    throw new Error('Broken')
  })
  await expect(navigator.goBack()).rejects.toThrow('Broken')
  expect(navigator.depth).toBe(0)
})
