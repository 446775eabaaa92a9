import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { showSnapSheet } from '../../kit/sheets/show-sheet.tsx'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import type { LegalPage } from './legal-page.tsx'

/** Shows the terms of service or the privacy policy, until the person closes them. */
export async function showPlatformLegalSheet(
  navigator: BaseNavigator,
  page: LegalPage,
): Promise<void> {
  await showSnapSheet(navigator, () => <PlatformLegalSheet page={page} />)
}

const PlatformLegalSheet = lazyPage(
  async () => (await import('./legal-page.tsx')).PlatformLegalSheet,
)
