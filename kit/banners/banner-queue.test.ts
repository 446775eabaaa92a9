/*
 * Runs a new queue on fake timers for each test, so the expected times are exact to the
 * millisecond. `show` adds banners, while `after` moves the clock, fires what is due and returns
 * the texts that are still up. After each test `dispose` must have cleared the timers that were
 * left, which can be counted only while the fake ones are installed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BannerQueue } from './banner-queue.ts'

let queue: BannerQueue
beforeEach(() => {
  vi.useFakeTimers()
  queue = new BannerQueue()
})
afterEach(() => {
  queue.dispose()
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})

/** The texts of the banners on the screen, the newest first. */
const banners = () => queue.banners.filter(({ leaving }) => !leaving).map(({ text }) => text)
const show = (...texts: string[]) => {
  for (const text of texts) queue.show(text, text.startsWith('error') ? 'error' : 'info')
}
const after = (time: number) => {
  vi.advanceTimersByTime(time)
  return banners()
}

test('banners of a phone come one after another, errors first, and repeats once', () => {
  show('one', '', 'two', 'two', 'error')
  expect(banners()).toEqual(['one'])
  after(2000)
  // Showing it again restarts its 3000 ms, so it leaves at 5000.
  show('one')
  expect(after(2999)).toEqual(['one'])
  expect(after(1)).toEqual([])
  expect(after(170)).toEqual(['error'])
  expect(after(3149), 'long enough to be read').toEqual(['error'])
  expect(after(1)).toEqual([])
  expect(after(170)).toEqual(['two'])
  expect(after(10_000)).toEqual([])
  expect(queue.banners).toEqual([])
})

test('a banner that offers something makes no room', () => {
  queue.show('Tap to restart', 'info', () => {})
  show('error')
  // An action stretches the 3000 ms of an info banner to the 6000 of an error.
  expect(after(5999)).toEqual(['Tap to restart'])
  expect(after(171)).toEqual(['error'])
})

test('a waiting banner that is shown again keeps its turn, and runs the latest action', () => {
  const restart = () => {}
  show('one', 'two', 'three')
  queue.show('two', 'info', restart)
  after(3170)
  expect(queue.banners).toMatchObject([{ text: 'two', onTap: restart }])
})

test('a wide window has three banners at once', () => {
  queue.showAtMost(3)
  show('error 1', 'error 2', 'error 3', 'error 4')
  expect(banners()).toEqual(['error 3', 'error 2', 'error 1'])
  // With room for several, error 4 enters while error 1 is still playing its exit.
  expect(after(3150)).toEqual(['error 4', 'error 3', 'error 2'])
})

test('of many waiting banners the oldest are dropped, errors last', () => {
  // Eight may wait: adding 7 drops 0 and adding 8 drops 1, while the older error stays.
  show('first', 'error', ...Array.from({ length: 9 }, (_, number) => `${number}`))
  const seen = []
  for (let shown = banners(); shown.length > 0; shown = after(3500)) seen.push(...shown)
  expect(seen).toEqual(['first', 'error', '2', '3', '4', '5', '6', '7', '8'])
})

test('while a banner is held none comes or goes, and then all timers start again', () => {
  queue.showAtMost(3)
  show('one', 'two')
  after(2500)
  const release = queue.hold()
  show('one', 'three')
  // Ids count from 0, so this is 'two'. A dismissal works even during a hold.
  queue.dismiss(1)
  expect(after(10_000)).toEqual(['one'])
  release()
  expect(banners()).toEqual(['three', 'one'])
  expect(after(2999)).toEqual(['three', 'one'])
  expect(after(1)).toEqual([])
  after(170)
})
