/*
 * Tests the sockets of `connectZeroCopy` against real servers on this machine. An answer must
 * survive an upload that fails, and a read buffer must not be used again while bytes in it still
 * wait to be written. Both tests wait for certain events between their steps, because the outcome
 * depends on that order.
 */
import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { finished } from 'node:stream/promises'
import { createServer as createSecureServer } from 'node:tls'
import { expect, test } from 'vitest'
import { CertificateAuthority } from '../../../service/http/certificate.ts'
import { listen } from '../../testing/test-server.ts'
import { encrypt } from '../traffic/dial.ts'
import { connectZeroCopy, pipeZeroCopy } from './zero-copy.ts'

test.for([
  ['plain', createServer(), 'connection'],
  [
    'encrypted',
    createSecureServer(new CertificateAuthority('Test').issue(['localhost'])),
    'secureConnection',
  ],
] as const)(
  'a server that ends in the middle of an upload is heard out: %s',
  async ([kind, server, opened]) => {
    const port = await listen(server)
    const accepted = Promise.all([once(server, 'connection'), once(server, opened)])
    const plain = connectZeroCopy({ host: '127.0.0.1', port, allowHalfOpen: true })
    const socket = kind === 'plain' ? plain : await encrypt(plain, 'localhost', false)
    const [[connection], [client]] = await accepted
    // Resolves with the error of a failed write instead of rejecting, which the last expectation
    // relies on.
    const send = () => new Promise((resolve) => socket.write('upload', resolve))
    await send()
    client.on('error', () => {}).write('refused')
    // Resets the TCP connection beneath any TLS, so that writing fails while the answer may still
    // be unread.
    connection.resetAndDestroy()
    void send()
    expect(String(await once(socket, 'data'))).toBe('refused')
    await finished(socket, { writable: false }).catch(() => {})
    expect(await send(), 'nothing more can come').toBeInstanceOf(Error)
  },
)

test('what a slow client has yet to get is not overwritten by another connection', async () => {
  const opened = async (server = createServer()) => {
    const port = await listen(server)
    // The promise is wrapped in an object, as an async function that returned it bare would wait
    // for a connection that nobody has opened yet.
    return { port, accepted: once(server, 'connection') }
  }
  const [first, second, client] = await Promise.all([opened(), opened(), opened()])
  const source = connectZeroCopy({ host: '127.0.0.1', port: first.port })
  const target = connect(client.port)
  pipeZeroCopy(source, target)
  const [[server], [slow]] = await Promise.all([first.accepted, client.accepted])
  server.on('error', () => {}).write(Buffer.alloc(64 * 1024 * 1024, 'a'))
  await expect.poll(() => target.writableLength).toBeGreaterThan(0)
  // The buffer can become spare only at 'close', so the next socket must not be opened before
  // that.
  await once(source.destroy(), 'close')

  const other = connectZeroCopy({ host: '127.0.0.1', port: second.port })
  const [otherServer] = await second.accepted
  otherServer.end(Buffer.alloc(256 * 1024, 'b'))
  await buffer(other)
  target.end()
  expect((await buffer(slow)).indexOf('b')).toBe(-1)
})
