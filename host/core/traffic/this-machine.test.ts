import { randomUUID } from 'node:crypto'
import { createServer } from 'node:http'
import { type AddressInfo, isIP } from 'node:net'
import { hostname, networkInterfaces } from 'node:os'
import { expect, onTestFinished, test, vi } from 'vitest'
import { freshLines } from '../../../service/lines/lines.ts'
import { createLineProxy } from '../../../service/lines/proxy.ts'
import { listen } from '../../testing/test-server.ts'
import { fetchThrough, testCore } from '../testing/test-core.ts'
import { isLoopback } from './this-machine.ts'

/** The addresses to which every name resolves. */
const found = vi.hoisted(() => ({ addresses: [''] }))
vi.mock('node:dns/promises', () => {
  const lookup = async () => found.addresses.map((address) => ({ address, family: isIP(address) }))
  return { default: { lookup }, lookup }
})
vi.mock('node:fs/promises', async (original) => {
  const files = await original<typeof import('node:fs/promises')>()
  const hosts = '127.0.0.1 localhost\n127.0.0.1\tmine.test Also.Mine.test # not.mine.test\n'
  const readFile = async (file: string, options: object) =>
    file === '/etc/hosts' ? hosts : await files.readFile(file, options)
  return { ...files, readFile }
})

test.for(['the core', 'a played line'])(
  'a site’s name doesn’t lead to the services of this machine, by %s',
  async (way) => {
    const port =
      way === 'the core'
        ? (await testCore({ rules: ['GEOIP,LAN,DIRECT', 'MATCH,DIRECT'] })).port
        : await listen(createLineProxy(freshLines(), ''))
    // Like many services, this one listens on all addresses.
    const service = createServer((_, response) => response.end('service')).listen()
    onTestFinished(() => void service.close())
    const { port: at } = service.address() as AddressInfo
    const ask = (host: string) =>
      fetchThrough({ protocol: 'connect', port }, `http://${host}:${at}/`)

    const reached: string[] = []
    service.on('connection', ({ localAddress = '' }) => reached.push(localAddress))
    const inNetworks = Object.values(networkInterfaces()).flatMap((each = []) => each)
    const own = inNetworks.flatMap(({ address, scopeid }) => (scopeid ? [] : [address]))
    for (const address of ['127.8.8.8', '0.0.0.0', '::', '::ffff:127.0.0.1', ...own]) {
      found.addresses = [address]
      for (const name of ['not', randomUUID()])
        expect(await ask(`${name}.mine.test`), address).toMatch('refused')
    }
    expect(reached.filter(isLoopback)).toEqual([])
    found.addresses = ['127.0.0.1']
    const ownNames = ['localhost', 'a.localhost', 'mine.test', 'also.mine.test', hostname()]
    for (const host of ['127.0.0.1', ...ownNames, `${hostname()}.local`])
      expect(await ask(host), host).toBe('service')
  },
)
