import dns from 'node:dns/promises'
import { once } from 'node:events'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer, isIP, type Socket } from 'node:net'
import { dirname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { HttpRequest } from '../../device/http.ts'
import { CertificateAuthority } from '../../service/http/certificate.ts'
import { testCore } from '../core/testing/test-core.ts'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'
import { listen, testServer } from '../testing/test-server.ts'

const authority = new CertificateAuthority('Torvane test root')
const text = (body: Uint8Array) => new TextDecoder().decode(body)
const tellHeaders = ({ headers, url }: IncomingMessage, response: ServerResponse) =>
  response.end(JSON.stringify({ url, ...headers }))

test('gives repeated headers repeatedly, names in UTF-8, and the body as it was', async () => {
  const port = await testServer((request, response) => {
    response.setHeader('Set-Cookie', ['a=1', 'b=2'])
    response.setHeader('X-Name', Buffer.from('线路', 'utf8').toString('latin1'))
    response.setHeader('Content-Encoding', 'gzip')
    response.end(request.url === '/empty' ? '' : gzipSync('proxies: []'))
  })
  const { http } = testDevice()
  const { status, headers, body } = await http.request({ url: `http://127.0.0.1:${port}` })
  expect([status, text(body)]).toEqual([200, 'proxies: []'])
  expect(headers.filter(([name]) => name === 'set-cookie').map(([, value]) => value)).toEqual([
    'a=1',
    'b=2',
  ])
  expect(headers).toContainEqual(['x-name', '线路'])
  expect((await http.request({ url: `http://127.0.0.1:${port}/empty` })).body).toHaveLength(0)
})

test('each request uses the proxy that it asks for, whatever connections are still open', async () => {
  const sockets = new Set<Socket>()
  const port = await testServer((request, response) => {
    sockets.add(request.socket)
    response.end()
  })
  const { http } = testDevice()
  const { port: mixedPort, events } = await testCore({
    rules: ['MATCH,DIRECT'],
    authentication: ['me@home:p@ss;w:rd'],
  })
  const carried = () =>
    events.flatMap(({ type, data }) => (type === 'request' ? [data.metadata.host] : []))
  const proxy = { host: '127.0.0.1', port: mixedPort, user: 'me@home', password: 'p@ss;w:rd' }
  const url = `http://localhost:${port}`
  await http.request({ url })
  await http.request({ url })
  expect(sockets.size).toBe(1)
  await http.request({ url, proxy })
  expect(carried()).toEqual(['localhost'])
  await http.request({ url })
  await http.request({ url: `http://127.0.0.1:${port}`, proxy })
  expect(carried()).toEqual(['localhost'])

  await expect(http.request({ url, proxy: { ...proxy, password: '' } })).rejects.toMatchObject({
    code: 'connection',
    message: 'The proxy refused the connection (407)',
  })
})

test('a kept connection that the server has just closed costs nobody an answer', async () => {
  const answersOnce = createServer((client) => {
    client.on('error', () => {})
    client.once('data', () => {
      client.write('HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nhere')
      client.once('data', () => client.destroy())
    })
  })
  const url = `http://127.0.0.1:${await listen(answersOnce)}`
  const { http } = testDevice()
  for (let round = 0; round < 3; round++) {
    expect(text((await http.request({ url })).body)).toBe('here')
  }
  const post = { url, method: 'POST', body: 'order' }
  await http.request(post)
  expect(text((await http.request(post)).body)).toBe('here')
})

test('follows a redirect to another origin without the credentials of the first', async () => {
  const other = await testServer(tellHeaders)
  const port: number = await testServer((request, response) => {
    if (request.url === '/here') return tellHeaders(request, response)
    const target = request.url === '/first' ? `${port}/here` : `${other}/there`
    response.writeHead(302, { location: `http://127.0.0.1:${target}` }).end()
  })
  const { http } = testDevice()
  const ask = async (path: string, options: Partial<HttpRequest> = {}) => {
    const headers = { Cookie: 'session', 'x-version': '1' }
    const url = `http://me:p%40ss%zz@127.0.0.1:${port}${path}`
    return JSON.parse(text((await http.request({ url, headers, ...options })).body))
  }
  const credentials = { authorization: `Basic ${btoa('me:p%40ss%zz')}`, cookie: 'session' }
  expect(await ask('/here')).toMatchObject(credentials)
  expect(await ask('/first')).toMatchObject({ url: '/here', ...credentials })
  const there = await ask('/second')
  expect(there).toMatchObject({ url: '/there', 'x-version': '1' })
  expect(there).not.toHaveProperty('cookie')
  expect(there).not.toHaveProperty('authorization')
  const notFollowed = { code: 'bad-response', details: { status: 302 } }
  await expect(ask('/second', { followRedirects: false })).rejects.toMatchObject(notFollowed)
  await expect(ask('/second', { method: 'POST' })).rejects.toMatchObject(notFollowed)
})

test('a person may go on after a certificate that can’t be trusted', async () => {
  const port = await testServer(tellHeaders, authority.issue(['127.0.0.1']))
  const { http } = testDevice()
  const url = `https://127.0.0.1:${port}`
  const told: unknown[] = []
  const onUntrusted = (certificate: unknown) => told.push(certificate)
  await http.request({ url, onUntrusted, acceptUntrusted: true })
  await expect(http.request({ url, onUntrusted })).rejects.toMatchObject({ code: 'certificate' })
  const certificate = { host: '127.0.0.1', port, issuer: 'CN=Torvane test root' }
  expect(told).toEqual([certificate, certificate])

  const plain = `https://127.0.0.1:${await testServer(tellHeaders)}`
  await expect(http.request({ url: plain, acceptUntrusted: true })).rejects.toMatchObject({
    code: 'tls',
  })
})

test('reaches a host that a process on this machine serves, and trusts its root there only', async () => {
  const hosts = ['api.torvane.test', 'other.torvane.test']
  const port = await testServer(tellHeaders, authority.issue(hosts))
  const { http } = testDevice({
    localOrigins: new Map([['api.torvane.test', { port, root: authority.root }]]),
  })
  const { body } = await http.request({ url: 'https://api.torvane.test/api/v1/' })
  expect(JSON.parse(text(body))).toMatchObject({ host: 'api.torvane.test', url: '/api/v1/' })
  await expect(http.request({ url: `https://127.0.0.1:${port}` })).rejects.toMatchObject({
    code: 'certificate',
  })
})

test('an address that must be public leads to nothing on this machine, by no detour', async () => {
  let calls = 0
  const nearby = await listen(createServer((socket) => void (calls++, socket.destroy())))
  const port = await testServer(
    ({ url = '' }, response) =>
      response.writeHead(url === '/here' ? 200 : 302, { location: url.slice(2) }).end(),
    authority.issue(['pictures.test']),
  )
  const { http } = testDevice({
    localOrigins: new Map([['pictures.test', { port, root: authority.root }]]),
  })
  const found = ['127.0.0.1', '::ffff:127.0.0.1', '::1']
  const lookUp = vi
    .spyOn(dns, 'lookup')
    .mockResolvedValue(found.map((address) => ({ address, family: isIP(address) })) as any)
  onTestFinished(() => lookUp.mockRestore())
  const ask = (url: string) => http.request({ url, publicOnly: true })

  expect((await ask('https://pictures.test/?/here')).status).toBe(200)
  for (const url of [
    `http://127.0.0.1:${nearby}/`,
    `https://2130706433:${nearby}/`,
    `https://[::ffff:127.0.0.1]:${nearby}/`,
    `https://inside.test:${nearby}/`,
    'http://pictures.test/here',
  ]) {
    await expect(ask(url), url).rejects.toThrow('Not a public')
    await expect(ask(`https://pictures.test/?${url}`), url).rejects.toThrow('Not a public')
  }
  expect(calls).toBe(0)
})

test('a download takes the place of the file only when it is complete', async () => {
  const content = Buffer.alloc(300_000, 'torvane')
  const port = await testServer((request, response) => {
    const { socket } = request
    if (request.url === '/reset') {
      return socket.write('HTTP/1.1 200 OK\r\n\r\nnew', () => socket.resetAndDestroy())
    }
    response.writeHead(200, { 'content-length': content.length })
    if (request.url === '/complete') response.end(content)
    else response.write(content.subarray(1), () => response.destroy())
  })
  const folder = temporaryFolder()
  const { http, files } = testDevice({ picked: [folder] })
  const file = join(folder, 'update', 'package')
  const progress: [number, number | undefined][] = []
  await http.download({ url: `http://127.0.0.1:${port}/complete` }, file, undefined, (...told) =>
    progress.push(told),
  )
  expect(await files.readText(file)).toBe(String(content))
  expect(progress.at(-1)).toEqual([content.length, content.length])

  for (const path of ['cut', 'reset']) {
    const cut = http.download({ url: `http://127.0.0.1:${port}/${path}` }, file)
    await expect(cut).rejects.toMatchObject({ code: 'connection' })
  }
  const tooLong = { url: `http://127.0.0.1:${port}/complete`, maxBodyBytes: content.length - 1 }
  await expect(http.download(tooLong, file)).rejects.toThrow('longer than')
  expect(await files.readText(file)).toBe(String(content))
  expect(await files.list(dirname(file))).toEqual(['package'])
})

test('a cancelled download leaves the next one of the same file alone', async () => {
  const responses: ServerResponse[] = []
  const port = await testServer((_, response) => {
    response.write('new ')
    responses.push(response)
  })
  const folder = temporaryFolder()
  const { http, files } = testDevice({ picked: [folder] })
  const file = join(folder, 'package')
  const begin = async (signal?: AbortSignal) => {
    const begun = Promise.withResolvers<void>()
    const url = `http://127.0.0.1:${port}`
    const done = http.download({ url }, file, signal, () => begun.resolve())
    await begun.promise
    return { done }
  }
  const cancel = new AbortController()
  const first = await begin(cancel.signal)
  const second = await begin()
  cancel.abort()
  await expect(first.done).rejects.toMatchObject({ kind: 'cancelled' })
  responses[1]?.end('content')
  await second.done
  expect(await files.readText(file)).toBe('new content')
})

test('tells how far a request came that took too long, and ends when it is cancelled', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const silent = createServer((socket) => void socket.on('error', () => {}))
  const address = `127.0.0.1:${await listen(silent)}`
  const { http } = testDevice()
  /** Calls `end` once the server reads the request, and returns the failure. */
  const failureOf = async (request: HttpRequest, end: () => void, signal?: AbortSignal) => {
    const failure = http.request(request, signal).catch((error: unknown) => error)
    const [socket] = await once(silent, 'connection')
    await once(socket, 'data')
    socket.pause()
    end()
    return await failure
  }
  const timeout = 5000
  const body = 'x'.repeat(20_000_000)
  for (const [request, code] of [
    [{ url: `https://${address}` }, 'connect-timeout'],
    [{ url: `http://${address}`, method: 'POST', body }, 'send-timeout'],
    [{ url: `http://${address}` }, 'receive-timeout'],
  ] as const) {
    const pass = () => vi.advanceTimersByTime(timeout)
    expect(await failureOf({ ...request, timeout }, pass)).toMatchObject({ code })
  }
  const cancel = new AbortController()
  const cancelled = failureOf({ url: `http://${address}` }, () => cancel.abort(), cancel.signal)
  expect(await cancelled).toMatchObject({ kind: 'cancelled' })
})

test('refuses a body that is longer than the caller allows', async () => {
  const port = await testServer((_, response) => response.end('12345'))
  const { http } = testDevice()
  const request = { url: `http://127.0.0.1:${port}` }
  expect((await http.request({ ...request, maxBodyBytes: 5 })).body).toHaveLength(5)
  await expect(http.request({ ...request, maxBodyBytes: 4 })).rejects.toMatchObject({
    message: 'The answer is longer than 4 bytes',
  })
})

test('stops a download that unpacks to more than any profile needs', async () => {
  const bomb = gzipSync(Buffer.alloc(65 * 1024 * 1024))
  const port = await testServer((_, response) => {
    response.setHeader('content-encoding', 'gzip').end(bomb)
  })
  const folder = temporaryFolder()
  const { http, files } = testDevice({ picked: [folder] })
  const download = http.download({ url: `http://127.0.0.1:${port}` }, join(folder, 'profile'))
  await expect(download).rejects.toThrow('The answer is longer than')
  expect(await files.list(folder)).toEqual([])
})
