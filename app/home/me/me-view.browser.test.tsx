import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { showPage } from '../../account/testing/show-page.tsx'
import { appSettingProvider } from '../../state/settings.ts'
import { SimpleMeView } from './me-view.tsx'

test('a person chooses a language, or leaves that to their machine', async () => {
  const { state } = await showPage(<SimpleMeView />)
  const setting = state.notifier(appSettingProvider)
  const language = page.getByRole('combobox', { name: 'Language' })
  await userEvent.selectOptions(language, 'Simplified Chinese')
  expect(setting.state.locale).toBe('zh_CN')
  await userEvent.selectOptions(language, 'Default')
  expect(setting.state.locale).toBeNull()
  setting.update((settings) => ({ ...settings, locale: 'de' }))
  await expect.element(language).toHaveDisplayValue('de')
})
