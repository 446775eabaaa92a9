/*
 * Checks how long `Resolver` waits for a name server and what it remembers, which differs between
 * lookups for a rule, a direct connection and a proxy. The system's lookup is mocked, and each
 * test decides when and how it answers. Where time matters, fake timers are advanced by hand, so
 * an answer has to be prepared before the lookup that is meant to get it.
 */
import dns from 'node:dns/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Resolver } from './resolver.ts'

vi.mock('node:dns/promises', () => {
  const lookup = vi.fn()
  return { default: { lookup }, lookup }
})

test('a rule waits for a silent name server only once, and is told what it says in the end', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const answer = Promise.withResolvers<any>()
  const lookup = vi.mocked(dns.lookup).mockReturnValue(answer.promise)
  const resolver = new Resolver(() => {})
  const forRule = () => resolver.lookUp('site.test', 'rule').catch((error: Error) => error.message)

  const [first, direct] = [forRule(), resolver.lookUp('site.test', 'direct')]
  await vi.advanceTimersByTimeAsync(2000)
  expect(await first).toMatch('slow')
  // No time passes here: a second wait would never end under the fake timers.
  expect(await forRule()).toMatch('slow')
  answer.resolve([{ address: '192.0.2.1' }])
  expect(await direct).toEqual(['192.0.2.1'])
  expect(await forRule()).toEqual(['192.0.2.1'])
  // The rule and the direct connection have shared one lookup, and its late answer also served the
  // last rule.
  expect(lookup).toHaveBeenCalledOnce()

  await vi.advanceTimersByTimeAsync(20_000)
  const silence = Promise.withResolvers<never>()
  lookup.mockReturnValueOnce(silence.promise)
  const second = forRule()
  await vi.advanceTimersByTimeAsync(2000)
  silence.reject(new Error('Timeout'))
  expect(await second).toMatch('slow')
  await vi.advanceTimersByTimeAsync(10_000)
  // A failure that came after a long silence is still remembered for rules 10 seconds later, while
  // a direct connection asks again.
  expect(await forRule(), 'remembered').toMatch('Timeout')
  expect(await resolver.lookUp('site.test', 'direct'), 'asked anew').toEqual(['192.0.2.1'])

  await vi.advanceTimersByTimeAsync(20_000)
  lookup.mockRejectedValueOnce(new Error('No network'))
  // This lookup fails at once, and such a failure isn't remembered.
  expect(await forRule()).toMatch('No network')
  expect(await forRule(), 'asked anew once there is one').toEqual(['192.0.2.1'])
})

test('a line stays where it was while the name server is silent, as all connections need it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const lookup = vi.mocked(dns.lookup)
  const resolver = new Resolver(() => {})
  const find = () => resolver.lookUp('line.test', 'proxy')
  lookup.mockResolvedValueOnce([{ address: '192.0.2.1' }] as any)
  expect(await find()).toEqual(['192.0.2.1'])
  await vi.advanceTimersByTimeAsync(20_000)
  const silence = Promise.withResolvers<never>()
  lookup.mockReturnValueOnce(silence.promise)
  // The race fails if the old address is returned only after the lookup has failed: it has to come
  // during the silence.
  const found = Promise.race([find(), silence.promise])
  await vi.advanceTimersByTimeAsync(2000)
  silence.reject(new Error('Timeout'))
  expect(await found).toEqual(['192.0.2.1'])
  expect(await find()).toEqual(['192.0.2.1'])
  await vi.advanceTimersByTimeAsync(40_000)
  lookup.mockResolvedValueOnce([{ address: '192.0.2.2' }] as any)
  expect(await find(), 'where it has moved to').toEqual(['192.0.2.2'])
})

test.for(['printer.local', 'nas'])(
  'a rule waits for the address of %s, which no line can know, and asks for it anew',
  async (name) => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const lookup = vi.mocked(dns.lookup).mockRejectedValueOnce(new Error('Still starting'))
    const resolver = new Resolver(() => {})
    await expect(resolver.lookUp(name, 'rule')).rejects.toThrow('Still starting')
    const answer = Promise.withResolvers<any>()
    lookup.mockReturnValueOnce(answer.promise)
    const found = resolver.lookUp(name, 'rule')
    // Keeps an early rejection from being reported as unhandled while the timers advance; the
    // `await` below still sees it.
    found.catch(() => {})
    // Longer than the 2 seconds after which the rule for `site.test` gave up.
    await vi.advanceTimersByTimeAsync(5000)
    answer.resolve([{ address: '192.168.1.7' }])
    expect(await found).toEqual(['192.168.1.7'])
  },
)

test('“localhost” is found while the system is busy with other names', async () => {
  vi.mocked(dns.lookup).mockRejectedValueOnce(new Error('Busy'))
  expect(await new Resolver(() => {}).lookUp('localhost', 'rule')).toContain('127.0.0.1')
})
