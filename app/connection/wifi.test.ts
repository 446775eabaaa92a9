/*
 * Checks when refreshing the location permission merely looks it up and when it also requests it,
 * using a fake device that records the methods called.
 */
import { expect, test, vi } from 'vitest'
import type { Device } from '../../device/device.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { excludeSSIDsProvider } from '../state/settings.ts'
import { locationPermissionsProvider } from './wifi.ts'

test('asks for the permission once, and only when a network is excluded', async () => {
  const call = vi.fn<Device['channels']['call']>(async () => 'denied')
  const device = { channels: { call } } as unknown as Device
  const state = new StateContainer([override(deviceProvider, device)])
  const refresh = async () => {
    // Forgets the earlier calls but keeps the prepared answer, so each refresh returns only its
    // own methods.
    call.mockClear()
    await state.notifier(locationPermissionsProvider).refresh()
    return call.mock.calls.map(([, method]) => method)
  }
  expect(await refresh()).toEqual(['checkPermission'])
  state.notifier(excludeSSIDsProvider).set(['Home'])
  expect(await refresh()).toEqual(['checkPermission', 'requestPermission'])
  // The permission is still denied and needed, but the notifier remembers that it has asked.
  expect(await refresh()).toEqual(['checkPermission'])
  // From here the check alone answers `granted`, which updates the state without another request.
  call.mockResolvedValue('granted')
  await refresh()
  expect(state.read(locationPermissionsProvider)).toBe('granted')
})
