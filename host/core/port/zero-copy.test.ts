import { once } from 'node:events'
import { createServer } from 'node:net'
import { finished } from 'node:stream/promises'
import { createServer as createSecureServer } from 'node:tls'
import { expect, test } from 'vitest'
import { CertificateAuthority } from '../../../service/http/certificate.ts'
import { listen } from '../../testing/test-server.ts'
import { encrypt } from '../traffic/dial.ts'
import { connectZeroCopy } from './zero-copy.ts'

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
    const send = () => new Promise((resolve) => socket.write('upload', resolve))
    await send()
    client.on('error', () => {}).write('refused')
    connection.resetAndDestroy()
    void send()
    expect(String(await once(socket, 'data'))).toBe('refused')
    await finished(socket, { writable: false }).catch(() => {})
    expect(await send(), 'nothing more can come').toBeInstanceOf(Error)
  },
)
