/*
 * Checks in a browser that the devices page speaks its loading label exactly once while the
 * placeholders are visible.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { followSpeech } from '../../../kit/status/testing/speech.ts'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { showPage } from '../testing/show-page.tsx'
import { PlatformDevicesPage } from './page.tsx'

test('a person who can’t see the placeholders hears that the devices are loading', async () => {
  const heard = followSpeech()
  const { state } = await showPage(null)
  // The request never settles, so the placeholders stay. The mock must be in place before the
  // push, because the page starts a load when it mounts.
  vi.spyOn(state.notifier(platformAccountProvider), 'ask').mockReturnValue(new Promise(() => {}))
  void state.read(rootNavigatorProvider).push(() => <PlatformDevicesPage />)
  await expect.element(page.getByRole('img', { name: 'Loading devices' })).toBeVisible()
  expect(await heard()).toEqual(['Loading devices'])
})
