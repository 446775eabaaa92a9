/*
 * Drives a running line proxy over plain sockets and checks how connections end: on refusal,
 * half-open, and at shutdown. `startProxy` gives each test its own proxy, and `ask` returns the
 * socket with its CONNECT request written, so that the test itself decides when to read, end or
 * reset it.
 */
import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { testCleanUp } from '../../host/testing/test-device.ts'
import { listen } from '../http/listen.ts'
import { freshLines } from './lines.ts'
import { createLineProxy } from './proxy.ts'

async function startProxy() {
  const cleanUp = testCleanUp()
  const port = await listen(createLineProxy(freshLines(), 'test.torvane.example'), cleanUp)
  const ask = (target: string, line = 'tokyo-1') => {
    // A reset would otherwise be thrown as an unhandled "error" event.
    const client = connect({ port, host: '127.0.0.1', allowHalfOpen: true }).on('error', () => {})
    const user = `proxy-authorization: Basic ${btoa(`${line}:`)}`
    client.write(`CONNECT ${target} HTTP/1.1\r\n${user}\r\n\r\n`)
    return client
  }
  return { ask, cleanUp }
}

test.each([
  ['a^b:443', 'tokyo-1', 400],
  ['home.test:99999', 'tokyo-1', 400],
  ['[zz]:1', 'tokyo-1', 400],
  ['test.torvane.example:80', 'toronto', 503],
])('refuses %s on %s with %i, also to a client that breaks off', async (target, line, status) => {
  const { ask } = await startProxy()
  for (let round = 0; round < 20; round++) {
    const client = ask(target, line)
    // Even rounds reset after the answer has begun to arrive, odd ones as soon as the connection
    // stands.
    await once(client, round % 2 ? 'connect' : 'data')
    client.resetAndDestroy()
  }
  expect(await text(ask(target, line))).toContain(`HTTP/1.1 ${status} `)
})

test('carries what a client sends after the server has said all', async () => {
  const { ask, cleanUp } = await startProxy()
  const server = createServer({ allowHalfOpen: true }, (socket) => socket.end('all'))
  // Without `resume`, nobody would read "all", and "end" would never come.
  const client = ask(`127.0.0.1:${await listen(server, cleanUp)}`).resume()
  const [[socket]] = await Promise.all([once(server, 'connection'), once(client, 'end')])
  const late = 'late'.repeat(1e6)
  client.end(late)
  expect((await text(socket)).length).toBe(late.length)
})

test('ends its tunnels when it is stopped', async () => {
  const { ask, cleanUp } = await startProxy()
  // The target has its own stack, so that disposing `cleanUp` stops the proxy alone.
  await using elsewhere = new AsyncDisposableStack()
  const server = createServer()
  const client = ask(`127.0.0.1:${await listen(server, elsewhere)}`)
  const [[socket]] = await Promise.all([once(server, 'connection'), once(client, 'data')])
  await cleanUp.disposeAsync()
  await expect(text(socket)).rejects.toThrow('ECONNRESET')
})
