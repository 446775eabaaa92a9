/*
 * Drives the manager through a fake device. Network events are sent with tell, and each request
 * for the Wi-Fi name stays open until the test answers it through names. That lets the tests
 * choose the order of answers, which a real device wouldn't allow.
 */
import { expect, test, vi } from 'vitest'
import type { ConnectionKind } from '../../../device/network.ts'
import { testDevice } from '../../../host/testing/test-device.ts'
import { currentSSIDProvider } from '../../connection/wifi.ts'
import { override } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { routeTrackerProvider } from '../../state/machine/route-tracker.ts'
import { excludeSSIDsProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { connectivityManagerProvider } from './connectivity-manager.ts'

/** Opens an app whose type of network connection and Wi-Fi name the test decides. */
async function follow(...excluded: string[]) {
  vi.spyOn(console, 'info').mockReturnValue()
  const names: ((name: string) => void)[] = []
  let tell: ((kinds: ConnectionKind[]) => void) | undefined
  const device = testDevice()
  const state = await testContainer([
    override(excludeSSIDsProvider, excluded),
    override(deviceProvider, {
      ...device,
      network: {
        async follow(onChange) {
          // Keeps the manager's callback. It is undefined until the manager follows the network,
          // so the provider is read before tell is handed out.
          tell = onChange
        },
        localAddress: async () => '192.168.1.5',
      },
      channels: {
        ...device.channels,
        // Stores the resolver instead of answering, so names holds one entry for each request,
        // oldest first.
        call: () => new Promise((resolve) => names.push(resolve)),
      },
    }),
  ])
  state.read(connectivityManagerProvider)
  return { state, names, tell: (...kinds: ConnectionKind[]) => tell?.(kinds) }
}

test('asks for the name of the Wi-Fi when one is excluded, and keeps the latest', async () => {
  const { state, names, tell } = await follow()
  tell('wifi')
  // With no excluded network, the name isn't needed, and the device isn't asked.
  expect(names).toEqual([])
  state.notifier(excludeSSIDsProvider).set(['Office'])
  tell('wifi')
  // The change of the list made one request and the event another.
  expect(names).toHaveLength(2)
  // The newer request is answered first. The late "Home" belongs to an outdated request and must
  // not replace "Office".
  names[1]?.('Office')
  names[0]?.('Home')
  await expect.poll(() => state.read(currentSSIDProvider)).toBe('Office')
  // Without Wi-Fi the name becomes null, with no further request to the device.
  tell('mobile')
  await expect.poll(() => state.read(currentSSIDProvider)).toBeNull()
})

test('changing the network counts as a new route, starting the app’s own VPN doesn’t', async () => {
  const { state, tell } = await follow()
  const epochs = [['wifi'], ['wifi', 'vpn'], ['mobile', 'vpn'], ['mobile']].map((kinds) => {
    tell(...(kinds as ConnectionKind[]))
    return state.read(routeTrackerProvider).hostEpoch
  })
  // An event counts only if the presence of a VPN is the same as before. The first has none, as at
  // the start, and gives 1. The VPN then appears, which leaves 1. The move to mobile keeps the VPN
  // and gives 2, and its end leaves 2.
  expect(epochs).toEqual([1, 1, 2, 2])
})
