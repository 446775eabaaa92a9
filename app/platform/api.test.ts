/*
 * Runs PlatformApi against test hosts that answer, refuse, hang up or stay silent, and checks
 * which origin is asked, how often, and what the caller gets to see. Most tests build their client
 * with open, which gives each listener a host of its own and records the requests in asked. Tests
 * about the service's clock or a move to another origin set up their hosts themselves, because
 * they need control over health checks, Date headers or discovery.
 */
import type { RequestListener, ServerResponse } from 'node:http'
import { afterEach, expect, test, vi } from 'vitest'
import { AppPath } from '../common/machine/app-path.ts'
import { anyObject, listOf, string } from '../common/records/kind.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { done, PlatformApi } from './api.ts'
import { PlatformDiscovery } from './discovery/discovery.ts'
import { deviceWithHosts } from './testing/test-hosts.ts'
import { platformConfig, publisher } from './testing/test-platform.ts'

// Restores the real timers also after a failed test, so that the next one doesn't wait on a clock
// that stands still.
afterEach(() => {
  vi.useRealTimers()
})

const session = 'Bearer token'
const well = { status: 'ok', platform_id: 'torvane-test' }
const { platformRequestFailed } = currentAppLocalizations.value

const answer =
  (envelope: object, status = 200): RequestListener =>
  (_, response) =>
    response.writeHead(status).end(JSON.stringify(envelope))
/**
 * Has status 200 but no JSON envelope, so the status alone must not make it count as an answer.
 */
const page = (_: unknown, response: ServerResponse) =>
  response.setHeader('content-type', 'text/html').end('<html>')

/** A service with an origin for each listener, in order of preference. */
async function open(...origins: RequestListener[]) {
  // Each entry is the origin's index, the method and the path with its query, such as "0 GET
  // /api/v1/plans?current=1".
  const asked: string[] = []
  const hosts = origins.map((listener, index): [string, RequestListener] => [
    `api-${index}.test`,
    (request, response) => {
      // Health checks succeed here without reaching the listener or the record, so the tests can
      // count exactly the requests they made.
      if (request.url === '/api/v1/client/health') {
        return answer({ data: well })(request, response)
      }
      asked.push(`${index} ${request.method} ${request.url}`)
      listener(request, response)
    },
  ])
  const config = platformConfig({ api: { origins: hosts.map(([host]) => `https://${host}`) } })
  const device = await deviceWithHosts(Object.fromEntries(hosts))
  return { asked, device, api: new PlatformApi(device, config) }
}

// The 401 in this table carries no code, and the next origin is asked. A 401 with a code such as
// SESSION_INVALID, tested further down, is final after one origin.
test.each<[string, RequestListener]>([
  ['is overloaded', answer({ message: 'Later' }, 503)],
  ['is only a page', page],
  ['does not know sessions', answer({ message: 'Who are you?' }, 401)],
  ['ends the connection', (request) => request.socket.destroy()],
])('asks the next origin when one %s', async (_, listener) => {
  const { api, asked } = await open(listener, answer({ data: ['a'] }))
  const ask = () =>
    api.request('plans', listOf(string).fromJson, { session, query: { current: '1' } })
  expect(await ask()).toEqual(['a'])
  expect(await ask()).toEqual(['a'])
  const path = 'GET /api/v1/plans?current=1'
  // Two calls make three requests: the first call tries origin 0 and then 1, the second goes
  // straight to 1.
  expect(asked, 'stays with the one that answered').toEqual([`0 ${path}`, `1 ${path}`, `1 ${path}`])
})

// Repeating a POST could place an order twice, since a 503 doesn't prove that nothing was done.
// The refusal therefore goes to the caller, although another origin would have answered.
test('sends a POST to one origin only, and once', async () => {
  const { api, asked } = await open(answer({ message: 'Later' }, 503), answer({ data: true }))
  const order = api.request('order', done, { data: { plan_id: 1 } })
  await expect(order).rejects.toMatchObject({ message: 'Later', statusCode: 503 })
  expect(asked).toEqual(['0 POST /api/v1/order'])
  // The failure still counts for the choice of origin: the next POST begins with origin 1.
  await api.request('order', done, { data: {} })
  expect(asked.slice(1)).toEqual(['1 POST /api/v1/order'])
})

// The last row sends no session, so the same code can't mean that one has ended: refusal sets
// sessionEnded only for a request that carried a session.
test.each([
  ['SESSION_INVALID', session, true],
  ['ACCOUNT_SUSPENDED', session, true],
  ['SESSION_INVALID', null, false],
])('told %s with the session %s, it has ended: %s', async (code, session, sessionEnded) => {
  const refusal = { code, message: 'No', data: { a: 1 }, errors: { email: ['Wrong'] } }
  const { api, asked } = await open(answer(refusal, 401), page)
  const expected = { ...refusal, sessionEnded, statusCode: 401 }
  await expect(api.request('user', anyObject.fromJson, { session })).rejects.toMatchObject(expected)
  expect(asked).toHaveLength(1)
})

// The first two rows have status 200, so the reader is applied and throws on the 1 or the null.
// The message beside the null is not shown, because send takes the service's message only from
// other statuses.
test.each<[string, RequestListener]>([
  ['another kind of value', answer({ data: ['a', 1] })],
  ['an error in place of the value', answer({ code: 'X', message: 'Not for people', data: null })],
  ['nothing that any origin says well', page],
])('tells in one sentence of %s', async (_, listener) => {
  const { api } = await open(listener)
  await expect(api.request('plans', listOf(string).fromJson)).rejects.toMatchObject({
    message: platformRequestFailed,
    statusCode: null,
  })
})

test('a refusal without a message gets the general sentence', async () => {
  const messages = ['', ' \n', '\ufeff\u200b\u2060', '\u3164', null]
  const left = [...messages]
  // The answer is built anew for each request, so that each one takes the next message from the
  // list.
  const { api } = await open((...exchange) => answer({ message: left.shift() }, 422)(...exchange))
  for (const message of messages) {
    // The message is added in JSON form, so that a failure shows which of the invisible texts it
    // was.
    const refused = expect(api.request('order', done, { data: {} }), JSON.stringify(message))
    await refused.rejects.toMatchObject({ message: platformRequestFailed, statusCode: 422 })
  }
})

test('gives up after 12 seconds in which nobody answers', async () => {
  // Each promise resolves when its origin is asked. The listeners never respond, so only the
  // client's own time limit can end the request.
  const waiting = [0, 1, 2].map(() => Promise.withResolvers<void>())
  const { api, asked } = await open(
    ...waiting.map(
      ({ resolve }) =>
        () =>
          resolve(),
    ),
  )
  // Only these are faked; the rest of Node's event loop keeps running, so requests still reach the
  // hosts.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  const request = api.request('plans', anyObject.fromJson)
  // Attached before the clock moves, so that the rejection finds a handler as soon as it happens.
  const outcome = expect(request).rejects.toThrow(platformRequestFailed)
  await waiting[0]?.promise
  // After 8 seconds the second origin gets its turn. The 4 seconds that follow make 12 in total,
  // which ends the request before the third origin is asked.
  vi.advanceTimersByTime(8000)
  await waiting[1]?.promise
  vi.advanceTimersByTime(4000)
  await outcome
  expect(asked).toHaveLength(2)
})

test('a download may take its time, as long as something arrives', async () => {
  const begun = Promise.withResolvers<ServerResponse>()
  const { api, asked, device } = await open((_, response) => {
    // Resolves once the first piece has been written, so the clock moves only when the download
    // has begun.
    response.write('proxies: ', () => begun.resolve(response))
  }, page)
  const file = `${(await device.system.directories()).data}/subscription`
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  const download = api.download('subscription', file, {})
  const response = await begun.promise
  // Far beyond the 12 seconds after which an ordinary request gives up.
  vi.advanceTimersByTime(30_000)
  response.end('[]')
  expect(await download).toMatchObject({ status: 200 })
  expect(await device.files.readText(file)).toBe('proxies: []')
  expect(asked).toHaveLength(1)
})

test('a request that is cancelled says nothing about its origin', async () => {
  const arrived = Promise.withResolvers<void>()
  const { api } = await open(() => arrived.resolve(), page)
  const cancel = new AbortController()
  const request = api.request('plans', anyObject.fromJson, { signal: cancel.signal })
  await arrived.promise
  cancel.abort()
  await expect(request).rejects.toThrow(platformRequestFailed)
  // Both origins are still candidates, so the cancelled request was not held against the first
  // one.
  expect(api.endpoints.candidates()).toHaveLength(2)
})

test('a request that is cancelled waits for no second answer about the time', async () => {
  const cancel = new AbortController()
  const device = await deviceWithHosts({
    'clock.test': (request, response) => {
      // The first answer is readable but dated 100 days ahead. The cancellation happens only when
      // a health check arrives, so the rejection below also proves that the client asked for a
      // second opinion on the time.
      if (request.url?.endsWith('/health')) cancel.abort()
      else response.setHeader('date', new Date(Date.now() + 100 * 24 * 3_600_000).toUTCString())
      answer({ data: well })(request, response)
    },
  })
  const config = platformConfig({ api: { origins: ['https://clock.test'] } })
  const { signal } = cancel
  const request = new PlatformApi(device, config).request('plans', anyObject.fromJson, { signal })
  await expect(request).rejects.toThrow(platformRequestFailed)
})

test('goes by the time of its first answer, also if no second one confirms it', async () => {
  // Each page begins without the service's time.
  vi.resetModules()
  // Both modules are imported after the reset, so the client and serviceNow share the same fresh
  // clock.
  const { PlatformApi } = await import('./api.ts')
  const { serviceNow } = await import('./service-clock.ts')
  const time = Date.parse('2026-05-01T12:00:00Z')
  const device = await deviceWithHosts({
    'clock.test': (request, response) => {
      // Leaves the date of the first answer without confirmation.
      if (request.url?.endsWith('/health')) return request.socket.destroy()
      response.setHeader('date', new Date(time).toUTCString())
      answer({ data: ['a'] })(request, response)
    },
  })
  const config = platformConfig({ api: { origins: ['https://clock.test'] } })
  await new PlatformApi(device, config).request('plans', listOf(string).fromJson)
  // Compares only the day, because the clock goes on between the answer and this line.
  expect(new Date(serviceNow()).toDateString()).toBe(new Date(time).toDateString())
})

test('follows the service to where it has moved, also while its clock is a year ahead', async () => {
  const payload = {
    platform_id: 'torvane-test',
    version: 1,
    expires_at: new Date(Date.now() + 3_600_000).toISOString(),
    api_origins: ['https://new.test'],
  }
  const device = await deviceWithHosts({
    'old.test': (request) => request.socket.destroy(),
    'start.test': (_, response) => response.end(publisher.publish(publisher.encrypt(payload))),
    'new.test': (request, response) => {
      response.setHeader('date', new Date(Date.now() + 365 * 24 * 3_600_000).toUTCString())
      const data = request.url?.endsWith('/health') ? well : ['a']
      answer({ data })(request, response)
    },
  })
  const config = platformConfig({
    api: { origins: ['https://old.test'] },
    discovery: { ...publisher.trust.discovery, sources: ['https://start.test/start.json'] },
  })
  const appPath = new AppPath(await device.system.directories())
  const api = new PlatformApi(device, config, new PlatformDiscovery(device, appPath, config))
  // By the second round the client has seen a date a year ahead, by which the published payload,
  // valid for one hour, would be long expired. The request must succeed all the same.
  for (let times = 0; times < 2; times++) {
    expect(await api.request('plans', listOf(string).fromJson)).toEqual(['a'])
  }
  expect(api.endpoints.current).toBe('https://new.test')
})

test('gives a long list by pages', async () => {
  // The total of 21 comes from the envelope; the single item would give 1, which is only the
  // fallback.
  const { api, asked } = await open(answer({ data: ['a'], total: 21 }))
  const ask = (status: string) => api.requestPage('commissions', string, 2, { query: { status } })
  expect(await ask('paid')).toEqual({ items: ['a'], total: 21 })
  // An empty filter is left out of the query instead of being sent as "status=".
  await ask('')
  expect(asked).toEqual([
    '0 GET /api/v1/commissions?page=2&page_size=20&status=paid',
    '0 GET /api/v1/commissions?page=2&page_size=20',
  ])
})
