import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  type DiscoveredOrigins,
  PlatformEndpoints,
  PlatformEndpointsUnavailable,
} from './endpoints.ts'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  for (const level of ['debug', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})
const pass = (seconds: number) => void vi.advanceTimersByTime(seconds * 1000)

const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((name) => `https://${name}.test`) as [
  string,
  string,
  string,
  string,
]

/** Discovery that finds these origins for an hour, or fails while there are none. */
function discovery(cached?: string[]) {
  const answer = async (origins?: string[]): Promise<DiscoveredOrigins | undefined> =>
    origins && { origins, expiresAt: new Date(Date.now() + 3_600_000) }
  const loadCached = vi.fn(() => answer(cached))
  const refresh = vi.fn(() => answer())
  return {
    loadCached,
    refresh,
    find: (...origins: string[]) => refresh.mockReturnValue(answer(origins)),
  }
}

test('tries the origin that answered last, and those that failed not for a minute', () => {
  const endpoints = new PlatformEndpoints([a, b, c])
  endpoints.succeeded(b)
  expect([endpoints.current, ...endpoints.candidates()]).toEqual([b, b, a, c])
  endpoints.markFailed(b)
  pass(1)
  endpoints.markFailed(a)
  expect(endpoints.candidates()).toEqual([c])
  expect(endpoints.candidates(new Set([c]))).toEqual([])
  endpoints.markFailed(c)
  expect(endpoints.candidates(), 'when all are down').toEqual([b])
  vi.setSystemTime(Date.now() - 8 * 3_600_000)
  pass(59)
  expect(endpoints.candidates()).toEqual([b])
  endpoints.succeeded(a)
  expect(endpoints.candidates()).toEqual([a, b])
})

test('goes where the service has moved, as long as that is known to be right', async () => {
  const source = discovery([a, b])
  const endpoints = new PlatformEndpoints([d], source)
  await endpoints.prepare()
  endpoints.succeeded(b)
  await endpoints.refresh() // Waits for the automatic refresh, which finds nothing.
  pass(30)
  source.find(c, a)
  await endpoints.refresh()
  expect([endpoints.current, ...endpoints.origins]).toEqual([c, c, a])

  pass(3600)
  pass(1)
  source.refresh.mockRejectedValue(new Error('No source'))
  await expect(endpoints.prepare()).rejects.toThrow(PlatformEndpointsUnavailable)
  expect(endpoints.candidates()).toEqual([])
  pass(30)
  source.find(d)
  await endpoints.prepare()
  expect(endpoints.candidates()).toEqual([d])
})

test('asks no configured origin after the service has moved to one that is lost', async () => {
  const source = discovery()
  source.loadCached.mockRejectedValue(new Error('Damaged'))
  await expect(new PlatformEndpoints([a], source).prepare()).rejects.toThrow()
})

test.each([
  [0, [15, 30, 60, 120, 240, 240]],
  [0.999, [30, 60, 120, 240, 300, 300]],
])(
  'looks for newer origins less and less often while it fails, and warns once (%d)',
  async (random, pauses) => {
    vi.spyOn(Math, 'random').mockReturnValue(random)
    const source = discovery()
    const endpoints = new PlatformEndpoints([a], source)
    for (const [failures, pause] of pauses.entries()) {
      expect(await endpoints.refresh()).toBe(false)
      pass(pause - 1)
      await endpoints.refresh()
      expect(source.refresh).toHaveBeenCalledTimes(failures + 1)
      pass(1)
    }
    expect(console.warn).toHaveBeenCalledOnce()
    source.find(b)
    expect(await endpoints.refresh()).toBe(true)
    source.refresh.mockRejectedValue(new Error('No source'))
    await endpoints.refresh()
    pass(30)
    await endpoints.refresh()
    expect(source.refresh).toHaveBeenCalledTimes(pauses.length + 3)
  },
)

test('sends what must not be sent twice to the first healthy origin', async () => {
  const endpoints = new PlatformEndpoints([a, b, c, d])
  const answers = new Map([
    [a, Promise.resolve(false)],
    [b, Promise.resolve(false)],
    [c, Promise.resolve(true)],
    [d, new Promise<boolean>(() => {})],
  ])
  const probe = vi.fn((origin: string) => answers.get(origin) as Promise<boolean>)
  expect(await Promise.all([endpoints.select(probe), endpoints.select(probe)])).toEqual([c, c])
  expect(probe.mock.calls.flat()).toEqual([a, b, c, d])
  pass(29)
  expect(await endpoints.select(probe)).toBe(c)
  expect(probe, 'knows it still').toHaveBeenCalledTimes(4)
  pass(1)
  await endpoints.select(probe)
  expect(probe.mock.calls.slice(4).flat()).toEqual([c, d])
})

test('looks for newer origins when none is well', async () => {
  const source = discovery([a, b])
  const endpoints = new PlatformEndpoints([a], source)
  source.find(c)
  expect(await endpoints.select(async (origin) => origin === c)).toBe(c)
  const nobody = async () => false
  await expect(new PlatformEndpoints([a, b]).select(nobody)).rejects.toThrow()
  expect(await new PlatformEndpoints([a]).select(nobody), 'the only one').toBe(a)
})

test('asks nobody once it is closed', async () => {
  const endpoints = new PlatformEndpoints([a])
  endpoints.close()
  expect(endpoints.candidates()).toEqual([])
  await expect(endpoints.prepare()).rejects.toThrow()
})
