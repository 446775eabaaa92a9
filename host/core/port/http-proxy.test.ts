/*
 * Each test starts a core, plays the client on its port, and checks what comes out at the other
 * end. Raw sockets stand in for a client or a server where the exact bytes matter, and Node's own
 * HTTP client sends the ordinary requests. The first group follows a request and its body to the
 * page, then come the core's own error texts, and the closing table follows the head of an answer
 * back. Many checks read a connection to its end, so they also need the core to close it after one
 * answer.
 */
import { once } from 'node:events'
import { request as httpRequest, type OutgoingHttpHeaders } from 'node:http'
import { connect, createServer, Socket } from 'node:net'
import { text } from 'node:stream/consumers'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { listen } from '../../testing/test-server.ts'
import { echoPage, freePort, testCore } from '../testing/test-core.ts'

describe('a page', () => {
  it('is given the body of a request, of known length or in parts', async () => {
    const page = await echoPage()
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const send = async (headers: OutgoingHttpHeaders) => {
      const path = `http://127.0.0.1:${page}/`
      const request = httpRequest({ port, path, method: 'PUT', headers })
      request.write('one ')
      request.end('two')
      const [answer] = await once(request, 'response')
      return await text(answer)
    }
    // “one two” has 7 bytes, so this request takes the counted path and the next one the chunked
    // path.
    expect(await send({ 'content-length': 7 })).toBe('PUT / one two')
    expect(await send({ 'transfer-encoding': 'chunked' })).toBe('PUT / one two')
  })

  it('is given a body of tiny chunks in large parts, or all other connections would wait', async () => {
    const page = await echoPage()
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect(port, '127.0.0.1')
    // On the prototype, the spy counts the writes of all sockets in this process, not just the
    // client's.
    const write = vi.spyOn(Socket.prototype, 'write')
    onTestFinished(() => write.mockRestore())
    // Each repetition holds a chunk of 1 byte and one of 2 bytes with an extension, together
    // “abc”. That makes 40,000 chunks, so a write for each would exceed the limit of 1000 by far.
    // The trailer checks that the end of the body is found before it.
    client.write(
      `PUT http://127.0.0.1:${page}/ HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n` +
        `${'1\r\na\r\n2;b=c\r\nbc\r\n'.repeat(20_000)}0\r\nTrailer: d\r\n\r\n`,
    )
    expect((await text(client)).endsWith(`PUT / ${'abc'.repeat(20_000)}`)).toBe(true)
    expect(write.mock.calls.length).toBeLessThan(1000)
  })

  // The first five leave the length of the body in doubt, so `bodyOf` returns undefined: “+1”
  // isn't all digits, and \xa0 survives the trimming of tabs and spaces. The last three already
  // fail `isWellFormed`, with a blank before the colon, a bare line feed inside a line, or a blank
  // at its start.
  it.for([
    ['two lengths', 'Content-Length: 1\r\nContent-Length: 2'],
    ['a length and chunks', 'Content-Length: 1\r\nTransfer-Encoding: chunked'],
    ['a length that is no number', 'Content-Length: +1'],
    ['a blank that only some skip', 'Content-Length: 1\xa0'],
    ['an unknown encoding', 'Transfer-Encoding: chunked, gzip'],
    ['a space before the colon', 'Content-Length : 1'],
    ['a field within a field', 'Accept: *\nHost: other.test'],
    ['a folded field', 'Accept: *\r\n Host: other.test'],
  ])('is not asked for with %s', async ([, fields]) => {
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect(port, '127.0.0.1')
    const request = `PUT http://127.0.0.1:${await echoPage()}/ HTTP/1.1\r\n${fields}\r\n\r\n`
    // As UTF-8, \xa0 would go out as two bytes.
    client.write(request, 'latin1')
    expect(await text(client)).toMatch(/^HTTP\/1.1 400 .*Content-Length: 0/s)
  })

  it.for([
    ['Accept: *', ''],
    ['Content-Length: 3', 'one'],
    ['Transfer-Encoding: chunked', '3\r\none\r\n0\r\n\r\n'],
  ])('hears nothing of the proxy or of the next request, with %s', async ([field, body]) => {
    const heard = Promise.withResolvers<string>()
    const server = createServer((socket) => {
      socket.write('HTTP/1.1 204 No Content\r\n\r\n')
      // This settles only when the core ends its side, so anything sent after the body would be
      // heard too.
      heard.resolve(text(socket))
    })
    const host = `127.0.0.1:${await listen(server)}`
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect(port, '127.0.0.1').on('error', () => {})
    const next = 'GET http://other.test/ HTTP/1.1\r\nCookie: secret\r\n\r\n'
    // Only X-Hop may vanish for being named here. Without its host or the length of its body, the
    // request would mean something else to the server.
    const named = 'Connection: Host, X-Hop,Content-Length\r\nConnection: transfer-encoding'
    const fields = `Proxy-Authorization: Basic secret\r\n${named}\r\nX-Hop: secret\r\n${field}`
    // The next request arrives together with the body, so the core already holds its bytes when it
    // has to stop sending.
    client.write(`PUT http://${host} HTTP/1.1\r\n${fields}\r\n\r\n${body}${next}`)
    await once(client, 'data')
    client.end()
    // `Host` comes first because it is rebuilt from the URL, whose missing path becomes “/”.
    expect(await heard.promise).toBe(
      `PUT / HTTP/1.1\r\nHost: ${host}\r\n${field}\r\nConnection: close\r\n\r\n${body}`,
    )
  })

  it('is given a large body once it has asked for it', async () => {
    const page = await echoPage()
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const body = 'large '.repeat(1_000_000)
    const headers = { expect: '100-continue' }
    const request = httpRequest({ port, path: `http://127.0.0.1:${page}/`, method: 'PUT', headers })
    // The core has to read interim answers while it still waits for the body, or both sides would
    // wait for each other.
    await once(request, 'continue')
    const [answer] = await once(request.end(body), 'response')
    // Comparing beforehand keeps a failure from printing two texts of 6 MB.
    expect((await text(answer)) === `PUT / ${body}`).toBe(true)
  })

  it('may refuse a large body, whose sender listens only when it has sent all', async () => {
    const server = createServer((socket) => socket.resume().end('HTTP/1.1 413 Too Large\r\n\r\n'))
    const url = `http://127.0.0.1:${await listen(server)}/`
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect({ port, host: '127.0.0.1', allowHalfOpen: true })
    const body = Buffer.alloc(30_000_000)
    client.write(`PUT ${url} HTTP/1.1\r\nContent-Length: ${body.length}\r\n\r\n`)
    // Nothing is read until all 30 MB are written, so this would hang if the core stopped reading
    // once the answer had ended.
    await once(client.end(body), 'finish')
    expect(await text(client)).toMatch(/^HTTP\/1.1 413/)
  })

  it('answers a client that has said all', async () => {
    // The server answers only after the client's end has reached it, and `allowHalfOpen` keeps
    // Node from ending its side before that.
    const server = createServer({ allowHalfOpen: true }, (socket) =>
      socket.resume().on('end', () => socket.end('HTTP/1.1 200 OK\r\n\r\nlate')),
    )
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect(port, '127.0.0.1')
    client.end(
      `PUT http://127.0.0.1:${await listen(server)}/ HTTP/1.1\r\nContent-Length: 3\r\n\r\none`,
    )
    expect(await text(client)).toMatch(/late$/)
  })
})

it('says why a page is missing, as Firefox would show an empty one', async () => {
  const { port } = await testCore({ rules: ['DOMAIN,shop.test,REJECT', 'MATCH,DIRECT'] })
  // Nothing listens at this port, so dialling fails with an ordinary error and gives a 502, while
  // the REJECT rule gives a 403.
  const url = `http://127.0.0.1:${await freePort()}/`
  const bodyFor = async (request: string) => {
    const client = connect(port, '127.0.0.1')
    client.write(`${request} HTTP/1.1\r\n\r\n`)
    return (await text(client)).split('\r\n\r\n')[1]
  }
  expect(await bodyFor(`GET ${url}`)).toBe('Torvane got no answer. Another line may help.')
  expect(await bodyFor(`HEAD ${url}`), 'which has no body').toBe('')
  expect(await bodyFor('GET http://shop.test/')).toBe('Torvane blocks this site')
})

/**
 * 45 is the length of “Torvane got no answer. Another line may help.”
 */
const refused = '502 Bad Gateway\r\nContent-Length: 45'

// Each row has a name, what the server sends after “HTTP/1.1 ”, and what the client must get. The
// 1000 interim answers exceed `maxInterimAnswers`, and “1200” fails because no further digit may
// follow the three of a status.
it.for([
  ['usual words', '200 OK\r\nA: b', '200 OK\r\nA: b'],
  ['no more than a number', '200', '200'],
  ['ends of Unix', '200 OK\nA: b\nC: d\n\n', '200 OK\r\nA: b\r\nC: d'],
  ['a hidden end', '200 OK\r\nA: b\n\n', '200 OK\r\nA: b'],
  [
    'a hidden field',
    '200 OK\r\nA: b\rConnection: keep-alive',
    '200 OK\r\nA: b Connection: keep-alive',
  ],
  ['a field in its first line', '200 OK\nConnection: keep-alive', '200 OK'],
  ['a status that only looks interim', '1200 OK\r\n\r\nHTTP/1.1 200 OK', refused],
  ['another protocol', '101 Switching\r\n\r\nHTTP/1.1 200 OK', refused],
  ['a field with a NUL', '200 OK\r\nA: \0b', '200 OK\r\nA:  b'],
  ['a field without a colon', '200 OK\r\nHTTP/1.1 200 OK\r\nA: b', '200 OK\r\nA: b'],
  ['a field without a name', '200 OK\r\n: b', '200 OK'],
  ['spaces around a name', '200 OK\r\n Connection : keep-alive', '200 OK Connection : keep-alive'],
  ['a space before a colon', '200 OK\r\nConnection : keep-alive\r\nA\t: b :c', '200 OK\r\nA: b :c'],
  ['a space in a name', '200 OK\r\nA B: c', '200 OK'],
  ['a folded field', '200 OK\r\nA: b\r\n c', '200 OK\r\nA: b c'],
  ['endless others before it', '100 Continue\r\n\r\nHTTP/1.1 '.repeat(1000), refused],
  ['hints before it', '103 Early Hints\r\n\r\nHTTP/1.1 200 OK', '200 OK'],
  ['a "Continue" that nobody asked for', '100 Continue\r\n\r\nHTTP/1.1 200 OK', '200 OK'],
  ['words for its neighbour', '200 OK\r\nConnection: keep-alive, A\r\nA: b', '200 OK'],
])(
  'an answer with %s reads alike for all clients, and lets none keep its connection',
  async ([, head, read]) => {
    const server = createServer((socket) => socket.resume().end(`HTTP/1.1 ${head}\r\n\r\n`))
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const client = connect(port, '127.0.0.1')
    client.write(`GET http://127.0.0.1:${await listen(server)}/ HTTP/1.1\r\n\r\n`)
    const [heard] = (await text(client)).split('\r\n\r\n')
    expect(heard).toBe(`HTTP/1.1 ${read}\r\nConnection: close`)
  },
)
