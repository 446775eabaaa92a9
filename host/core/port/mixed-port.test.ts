/*
 * Checks that the core's port opens and closes at both loopback addresses together, as a program
 * may try either one for “localhost”. `openPort` starts a core and an echo page, and `ask`
 * requests that page through the core at a chosen address. The tests then stop and start the
 * listener and look at who still gets an answer.
 */
import { once } from 'node:events'
import { request } from 'node:http'
import { connect, createServer } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { hasIpv6 } from '../../testing/has-ipv6.ts'
import { echoPage, testCore } from '../testing/test-core.ts'

/** A core, and a way to ask it at one of the addresses where programs look for "localhost". */
async function openPort() {
  const path = `http://localhost:${await echoPage()}/`
  const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
  const ask = async (host: string) => {
    // Without a shared agent, each call has to open a new connection, which shows whether the
    // address accepts one now.
    const [answer] = await once(request({ host, port, path, agent: false }).end(), 'response')
    return await text(answer)
  }
  return { core, port, ask }
}

const addresses = ['127.0.0.1', '::1']

test.runIf(hasIpv6)('“localhost” leads to the port, until it closes', async () => {
  const { core, port, ask } = await openPort()
  for (const address of addresses) expect(await ask(address)).toBe('GET / ')
  const client = connect(port, '::1')
  client.write(`CONNECT localhost:${await echoPage()} HTTP/1.1\r\n\r\n`)
  // Once the reply to CONNECT is here, the tunnel stands, and stopping must reset it rather than
  // end it in order.
  await once(client, 'readable')
  await core['listener.stop']()
  await expect(text(client)).rejects.toThrow('ECONNRESET')
  for (const address of addresses) await expect(ask(address)).rejects.toThrow('ECONNREFUSED')
})

test.runIf(hasIpv6)('the port isn’t shared with a program that has it at [::1]', async () => {
  const { core, port, ask } = await openPort()
  await core['listener.stop']()
  const other = createServer()
  await once(other.listen(port, '::1'), 'listening')
  const taken = { code: 'port_unavailable', details: { usedPort: port } }
  await expect(core['listener.start']()).rejects.toMatchObject(taken)
  // A start that fails at one address must not leave the other one open.
  await expect(ask('127.0.0.1')).rejects.toThrow('ECONNREFUSED')
  other.close()
  await core['listener.start']()
  expect(await ask('::1')).toBe('GET / ')
})
