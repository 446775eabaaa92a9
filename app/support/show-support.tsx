import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { showExtend } from '../../kit/sheets/show-sheet.tsx'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import type { Access } from '../state/container/scope.ts'
import { openTickets } from './tickets.ts'

/** Opens the live chat until it is closed; or, in the browser, the tickets of the person who is signed in. */
export async function showPlatformSupportPage(
  access: Pick<Access, 'read' | 'notifier'>,
  navigator: BaseNavigator,
  { tickets = false } = {},
): Promise<void> {
  const { top } = navigator
  if (tickets) return await openTickets(access, () => !top.isLeaving)
  await showExtend(navigator, () => <PlatformSupportPage />, { asPage: false, allowDragBack: true })
}

const PlatformSupportPage = lazyPage(
  async () => (await import('./chat-page.tsx')).PlatformSupportPage,
)
