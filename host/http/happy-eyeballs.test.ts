import { createServer, Socket } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { listen } from '../testing/test-server.ts'
import { type Addresses, connectToFirst } from './happy-eyeballs.ts'

type Answers = Record<string, 'silent' | 'refuses' | { afterMs: number }>

/** Connects to a host whose addresses answer like this. */
async function connect(answers: Answers, signal = new AbortController().signal) {
  const port = await listen(createServer())
  const tried = new Map<string, Socket>()
  const open = (address: string) => {
    const socket = new Socket()
    const answer = answers[address]
    if (answer === 'refuses') setImmediate(() => socket.destroy(new Error(`${address} refuses`)))
    else if (typeof answer === 'object')
      setTimeout(() => socket.connect(port, '127.0.0.1'), answer.afterMs)
    tried.set(address, socket)
    onTestFinished(() => void socket.destroy())
    return socket
  }
  const addresses = Object.keys(answers) as unknown as Addresses
  const socket = await connectToFirst(addresses, open, signal)
  return [...tried].map(([address, each]) => {
    expect(each.destroyed, 'all but the first to answer').toBe(each !== socket)
    return each === socket ? `${address} answers` : address
  })
}

const far = { afterMs: 300 }
const near = { afterMs: 0 }

test.for<[string, Answers, tried: string[]]>([
  [
    'a host far away, where the network has no IPv6',
    { '192.0.2.1': far, '2001:db8::1': 'refuses' },
    ['192.0.2.1 answers', '2001:db8::1'],
  ],
  [
    'a host far away with several addresses',
    { '192.0.2.1': far, '192.0.2.2': far, '192.0.2.3': far },
    ['192.0.2.1 answers', '192.0.2.2'],
  ],
  [
    'a host whose IPv6 is dead',
    { '2001:db8::1': 'silent', '2001:db8::2': 'silent', '192.0.2.1': near },
    ['2001:db8::1', '192.0.2.1 answers'],
  ],
])('reaches %s', async ([, answers, tried]) => {
  expect(await connect(answers)).toEqual(tried)
})

test('tells why no address answers, and gives up when it is told to', async () => {
  const refused = connect({ '2001:db8::1': 'refuses', '192.0.2.1': 'refuses' })
  await expect(refused).rejects.toThrow('192.0.2.1 refuses')
  const silent: Answers = { '192.0.2.1': 'silent', '192.0.2.2': 'silent' }
  await expect(connect(silent, AbortSignal.timeout(1))).rejects.toThrow('timeout')
})
