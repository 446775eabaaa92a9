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
  expect(await forRule()).toMatch('slow')
  answer.resolve([{ address: '192.0.2.1' }])
  expect(await direct).toEqual(['192.0.2.1'])
  expect(await forRule()).toEqual(['192.0.2.1'])
  expect(lookup).toHaveBeenCalledOnce()

  await vi.advanceTimersByTimeAsync(20_000)
  lookup.mockRejectedValueOnce(new Error('No such name'))
  expect(await forRule()).toMatch('No such name')
  expect(await forRule(), 'remembered').toMatch('No such name')
  expect(await resolver.lookUp('site.test', 'direct'), 'asked anew').toEqual(['192.0.2.1'])
})
