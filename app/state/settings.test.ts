/*
 * Checks that configProvider joins the overridden parts into the stored document, and that its
 * listener hears of a change only when content differs.
 */
import { expect, test } from 'vitest'
import { type Config, realFromJson } from '../settings/config.ts'
import { StateContainer } from './container/container.ts'
import { appSettingProvider, buildConfigOverrides, configProvider } from './settings.ts'

test('starts with the stored settings, and tells the whole document when a part of it changes', () => {
  const stored: Config = { ...realFromJson(null), currentProfileId: 7n, excludeSSIDs: ['Home'] }
  const state = new StateContainer(buildConfigOverrides(stored))
  expect(state.read(configProvider)).toEqual(stored)

  const told: Config[] = []
  state.listen(configProvider, (config) => told.push(config))
  const connectAtStart = () =>
    state.notifier(appSettingProvider).update((setting) => ({ ...setting, autoRun: true }))
  connectAtStart()
  // This sets autoRun to true again; the new object has the same content, so the listener still
  // has heard one change.
  connectAtStart()
  expect(told).toEqual([
    { ...stored, appSettingProps: { ...stored.appSettingProps, autoRun: true } },
  ])
  state.dispose()
})
