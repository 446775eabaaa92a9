/*
 * Provides the list row that leads to the agent centre. The row takes its badge from the shared
 * agent state, and a tap goes through the sign-in gate before the page is pushed.
 */
import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { runPlatformLoginAction } from '../account/sign-in/gate.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import type { Access } from '../state/container/scope.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformAgentProvider } from './agent.ts'
import { AgentBadge, agentStatusBadge } from './badge.tsx'

/**
 * The dynamic import keeps the page's code out of what this row needs to load. A static import of
 * the page anywhere on the row's path would undo that.
 */
const PlatformAgentCenterPage = lazyPage(
  async () => (await import('./centre/page.tsx')).PlatformAgentCenterPage,
)

/** Opens the agent centre. Guests have to sign in first. */
const openAgentCenter = (access: Pick<Access, 'read'>, navigator: BaseNavigator) =>
  runPlatformLoginAction(access, navigator, () => navigator.push(() => <PlatformAgentCenterPage />))

/** The list row that opens the agent centre and shows the person's status. */
export function AgentEntry() {
  const texts = useAppLocalizations()
  // Handed to the gate on a tap, which needs only its `read`.
  const container = useContainer()
  const navigator = useNavigator()
  // Without an overview the selector gives no badge, and the row simply has nothing at its end.
  // The badge changes with the provider's state, so the row needs no refresh of its own.
  const badge = useProvider(
    platformAgentProvider,
    ({ overview }) => overview && agentStatusBadge(texts, overview),
  )
  return (
    <ListItem.next
      leading={AppGlyphs.sparkle}
      title={texts.agentCenter}
      trailing={badge && <AgentBadge {...badge} />}
      onTap={() => void openAgentCenter(container, navigator)}
    />
  )
}
