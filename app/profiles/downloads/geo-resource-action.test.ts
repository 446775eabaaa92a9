/*
 * Checks that the core's reports about geo data turn into keys in `updatingKeysProvider`.
 */
import { expect, test } from 'vitest'
import { StateContainer } from '../../state/container/container.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { updatingKeysProvider } from '../../state/updating-keys.ts'
import { geoResourceActionProvider } from './geo-resource-action.ts'

test('shows the geo data that the core is updating', () => {
  const state = new StateContainer()
  const geo = state.notifier(geoResourceActionProvider)
  const tell = (type: string, updating: boolean) => {
    geo.handleCoreUpdate({ type, updating })
    return [...state.read(updatingKeysProvider)]
  }
  expect(tell('GeoIP', true)).toEqual(['geo_resource_GEOIP'])
  // A different spelling names the same resource, and a repeated start must not add a second key.
  expect(tell('geo-ip', true)).toEqual(['geo_resource_GEOIP'])
  expect(tell('mmdb', true)).toEqual(['geo_resource_GEOIP', 'geo_resource_MMDB'])
  expect(tell('geoip', false)).toEqual(['geo_resource_MMDB'])

  // Leaving the connected state drops the remembered tokens. If the one for MMDB stayed, the start
  // below would be taken for a repetition and show nothing.
  const status = state.notifier(coreStatusProvider)
  status.set('disconnected')
  status.set('connected')
  expect(tell('mmdb', true)).toEqual(['geo_resource_MMDB'])
  expect(() => tell('moon', true)).toThrow('Invalid geo resource')
})
