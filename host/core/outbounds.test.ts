/*
 * Drives the due tests of one group with a made-up clock and made-up results, and checks when
 * tests fall due and which member the group then uses.
 */
import { expect, test } from 'vitest'
import { readConfiguration } from './configuration/configuration.ts'
import { Delays } from './delays.ts'
import { Outbounds } from './outbounds.ts'

test('tests lines again soon after none has answered, but less and less often, and else at the group’s interval', async () => {
  const url = 'http://test/'
  const names = ['Tokyo', 'Osaka']
  const { proxies, groups } = readConfiguration({
    proxies: names.map((name) => ({ name, type: 'http', server: name, port: 1 })),
    'proxy-groups': [
      { name: 'Automatic', type: 'url-test', proxies: names, url, interval: 300, lazy: false },
    ],
  })
  const delays = new Delays()
  const outbounds = new Outbounds(proxies, groups, {}, delays)
  // Not zero, since a `testedAt` of 0 marks a group as never tested, which makes it due at once.
  let now = 1_000_000
  /** Advances the time, runs the tests that are due by then, and returns how many these were. */
  const pass = async (seconds: number, ...results: [number, number]) => {
    now += seconds * 1000
    const due = outbounds.takeDueTests(now)
    // Due tests come in member order, so the first result is for Tokyo.
    const measure = ({ name }: { name: string }, at: number) =>
      delays.measure(outbounds.find(name).proxy, url, async () => results[at]!)
    await Promise.all(due.map(measure))
    return due.length
  }
  expect(await pass(0, 50, 20)).toBe(2)
  expect(await pass(299, 0, 0)).toBe(0)
  expect(await pass(1, -1, -2)).toBe(2)
  // With no positive delay the group would fall back to Tokyo, its first member, so Osaka’s 20
  // still counts here.
  expect(outbounds.find('Automatic').proxy.name).toBe('Osaka')
  expect(await pass(4, 0, 0)).toBe(0)
  expect(await pass(1, -1, -2)).toBe(2)
  expect(await pass(9, 0, 0)).toBe(0)
  // The wait has doubled from 5 to 10 seconds.
  expect(await pass(1, 50, -2)).toBe(2)
  expect(outbounds.find('Automatic').proxy.name).toBe('Tokyo')
  expect(await pass(5, 0, 0)).toBe(0)
})
