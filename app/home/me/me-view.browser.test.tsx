/*
 * Drives the language row of the Me tab in a real browser and checks the stored locale, what is
 * announced and the name of the row's button.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { followSpeech } from '../../../kit/status/testing/speech.ts'
import { showPage } from '../../account/testing/show-page.tsx'
import { appSettingProvider } from '../../state/settings.ts'
import { SimpleMeView } from './me-view.tsx'

test('a person chooses a language, which they hear, or leaves that to their machine', async () => {
  const heard = followSpeech()
  const { state } = await showPage(<SimpleMeView />)
  const setting = state.notifier(appSettingProvider)
  // Opens the menu anew for each choice, since choosing an option ends the previous visit.
  const choose = async (name: string) => {
    await userEvent.click(page.getByText('Language'))
    await userEvent.click(page.getByRole('menuitemradio', { name }))
  }
  await choose('Simplified Chinese')
  // The setting is polled because it may change only after the click has resolved.
  await expect.poll(() => setting.state.locale).toBe('zh_CN')
  expect(await heard()).toEqual(['Simplified Chinese'])
  await choose('Default')
  await expect.poll(() => setting.state.locale).toBeNull()
  // Sets a locale without the menu, to check that the row shows the bare code `de` for it.
  setting.update((settings) => ({ ...settings, locale: 'de' }))
  await expect.element(page.getByRole('button', { name: 'Language: de' })).toBeVisible()
})
