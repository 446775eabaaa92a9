import { once } from 'node:events'
import { createServer as createWebServer, type IncomingMessage, request } from 'node:http'
import { connect, createServer } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { listen } from '../../testing/test-server.ts'
import { testCore } from '../testing/test-core.ts'

// Node’s own parser is the judge: what the port lets through, it must find faultless and read as without the port.

const fields = [
  'A: b',
  'Content-Length: 3',
  'content-length:3',
  'Content-Length: 5',
  'Transfer-Encoding: chunked',
  'Connection: keep-alive',
]
const marks = ['\r\n', '\r\n ', ...'\0 \t \n \v \r ! + , : ; \x7f \x85 \xa0'.split(' '), ' ']

/** Heads whose fields may contradict each other, most of them damaged. They are the same at each run. */
function* heads(start: string, count: number): Generator<string> {
  let state = 7
  const pick = <Item>(items: readonly Item[]): Item => {
    state = (Math.imul(state, 1103515245) + 12345) >>> 0
    return items[(state >>> 8) % items.length] as Item
  }
  for (let made = 0; made < count; made++) {
    const picked = Array.from({ length: pick([0, 1, 1, 2, 3]) }, () => pick(fields))
    let head = [start, ...picked, '', ''].join('\r\n')
    for (let damages = pick([0, 1, 1, 2]); damages > 0; damages--) {
      const at = pick([...head.matchAll(/\b|$/g)]).index
      head = head.slice(0, at) + pick(marks) + head.slice(at)
    }
    yield head
  }
}

/** The content of a message, without its hop-by-hop headers. */
async function read(message: IncomingMessage): Promise<string> {
  const headers = { ...message.headers, host: undefined, connection: undefined }
  const body = await text(message).catch(() => 'cut')
  return JSON.stringify([message.method, message.statusCode, headers, body])
}

/** Opens a server that answers each request with what it has read in it. */
function openReader(faults: string[] = []): Promise<number> {
  const last = new WeakMap<object, IncomingMessage>()
  const server = createWebServer((incoming, response) => {
    last.set(incoming.socket, incoming)
    response.setHeader('connection', 'close')
    void read(incoming).then((said) => response.end(said))
  })
  server.on('clientError', ({ code = '' }: NodeJS.ErrnoException, socket) => {
    // A client that disconnects early is no fault.
    if (code !== 'HPE_INVALID_EOF_STATE') faults.push(code)
    // Data after a complete request must not keep it from being answered.
    if (!last.get(socket)?.complete) socket.destroy()
  })
  return listen(server)
}

test('a server reads in a request what the client has said', async () => {
  const faults: string[] = []
  const [page, judge] = [await openReader(faults), await openReader()]
  const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
  const ask = async (at: number, target: string, rest: string) => {
    const client = connect(at, '127.0.0.1').on('error', () => {})
    client.write(`PUT ${target} HTTP/1.1\r\nHost: a${rest}`, 'latin1')
    return /^HTTP\/1.1 200[^]*?\r\n\r\n(.*)/.exec(await text(client))?.[1]
  }
  let passed = 0
  for (const head of heads('', 300)) {
    const rest = `${head}3\r\none\r\n0\r\n\r\nGET / HTTP/1.1\r\n\r\n`
    const heard = await ask(port, `http://127.0.0.1:${page}/`, rest)
    expect(faults, JSON.stringify(head)).toEqual([])
    if (!heard) continue
    expect(heard, JSON.stringify(head)).toBe(await ask(judge, '/', rest))
    passed++
  }
  expect(passed).toBeGreaterThan(50)
})

test('a client reads in an answer what the server has said, and keeps no connection', async () => {
  let answer = ''
  const server = createServer((socket) => {
    socket.on('error', () => {}).once('data', () => socket.end(answer, 'latin1'))
  })
  const page = await listen(server)
  const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
  const ask = async (at: number, path: string) => {
    const asked = request({ port: at, path }).on('error', () => {})
    const [heard] = await once(asked.end(), 'response').catch(() => [])
    if (heard?.statusCode !== 502) return heard
  }
  let passed = 0
  for (const head of heads('HTTP/1.1 200 OK', 300)) {
    answer = `${head}3\r\none\r\n0\r\n\r\nHTTP/1.1 200 OK\r\n\r\n`
    const heard = await ask(port, `http://127.0.0.1:${page}/`)
    if (heard) expect(heard.headers.connection, JSON.stringify(head)).toBe('close')
    const said = heard && (await read(heard))
    const direct = await ask(page, '/')
    // Like browsers, the port forgives more than Node.
    if (!direct) continue
    expect(said, JSON.stringify(head)).toBe(await read(direct))
    passed++
  }
  expect(passed).toBeGreaterThan(50)
})
