/*
 * Follows the network of a device while a mock of the system's interface list changes under it.
 * Each step sets a new list and then waits for the report, since nothing announces the change.
 */
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os'
import { expect, test, vi } from 'vitest'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'
import { testDevice } from '../testing/test-device.ts'

vi.mock(import('node:os'), async (original) => ({
  ...(await original()),
  networkInterfaces: vi.fn(),
}))

const connect = (interfaces: Record<string, string[]>) =>
  vi.mocked(networkInterfaces).mockReturnValue(
    Object.fromEntries(
      Object.entries(interfaces).map(([name, addresses]) => [
        name,
        addresses.map(
          (address) =>
            ({
              address,
              family: address.includes(':') ? 'IPv6' : 'IPv4',
              internal: name === 'lo',
            }) as NetworkInterfaceInfo,
        ),
      ]),
    ),
  )

test('tells what connects the machine, and its address there', async () => {
  const { network } = testDevice()
  const told: string[][] = []
  const page = new AbortController()
  // A loopback and a link-local address connect the machine to nothing, so the first report is
  // empty.
  connect({ lo: ['127.0.0.1'], wlp3s0: ['fe80::1'] })
  const followed = network.follow((kinds) => told.push(kinds), page.signal)
  await expect.poll(() => told).toEqual([[]])
  expect(await network.localAddress()).toBe('')

  // The kinds come in an order of their own, not that of the interfaces. The local address is the
  // IPv4 one of the Wi-Fi, although two other interfaces and an IPv6 address precede it.
  connect({ docker0: ['172.17.0.1'], tun0: ['10.8.0.2'], wlp3s0: ['fd00::1', '192.168.1.5'] })
  await vi.waitFor(() => expect(told.at(-1)).toEqual(['wifi', 'vpn', 'other']), waitTimeoutMs)
  expect(await network.localAddress()).toBe('192.168.1.5')

  // The kinds stay the same and only the Wi-Fi address differs, yet a third report must follow.
  connect({ docker0: ['172.17.0.1'], tun0: ['10.8.0.2'], wlp3s0: ['192.168.2.9'] })
  await vi.waitFor(
    () => expect(told, 'another network of the same kind').toHaveLength(3),
    waitTimeoutMs,
  )
  page.abort()
  await expect(followed).rejects.toMatchObject({ kind: 'cancelled' })
})
