import { afterEach, expect, test } from 'vitest'
import { StateContainer } from './container.ts'
import { coreStatusProvider } from './core-status.ts'
import { updatingKeysProvider } from './updating-keys.ts'

const state = new StateContainer()
afterEach(() => state.dispose())

test('shows a resource as busy until its last update ends, or the core is gone that renews it', () => {
  const keys = state.notifier(updatingKeysProvider)
  const busy = () => [...state.read(updatingKeysProvider)]

  const [first, second] = [keys.start('profile_1'), keys.start('profile_1')]
  keys.stop('profile_1', first)
  keys.stop('profile_1', first)
  expect(busy()).toEqual(['profile_1'])
  keys.stop('profile_1', second)
  expect(busy()).toEqual([])

  keys.start('script_1')
  const lost = keys.start('geo_resource_GEOIP', 'core')
  state.notifier(coreStatusProvider).set('disconnected')
  expect(busy()).toEqual(['script_1'])
  const next = keys.start('geo_resource_GEOIP', 'core')
  keys.stop('geo_resource_GEOIP', lost)
  expect(busy()).toEqual(['script_1', 'geo_resource_GEOIP'])
  keys.stop('geo_resource_GEOIP', next)
  expect(busy()).toEqual(['script_1'])
})
