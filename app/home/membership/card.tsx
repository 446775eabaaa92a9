import { Card } from '../../../kit/controls/card.tsx'
import { type SimpleAccount, simpleAccountProvider } from '../../account/plan/presentation.ts'
import { restoring } from '../../account/session/state.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { SimpleAccountEmptyState } from './empty-state.tsx'
import { PlanDetails } from './plan-details.tsx'
import { PlanSummary } from './plan-summary.tsx'
import { PlatformSyncProgress } from './sync-progress.tsx'
import '../../elements/text.css'
import './card.css'

interface MembershipCardProps {
  /** Also shows traffic and dates. */
  detailed?: boolean
  /** Whether the compact card has a link to the store for guests. */
  showStoreEntry?: boolean
}

/** A card with the person's plan, and a button for the next step. */
export function PlatformMembershipCard(props: MembershipCardProps) {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  return (
    <Card
      passive
      radius={24}
      className="membership-card"
      role="group"
      aria-label={texts.platformCurrentPlan}
    >
      {contentOf(account, props)}
    </Card>
  )
}

function contentOf(account: SimpleAccount, { detailed, showStoreEntry }: MembershipCardProps) {
  if (restoring(account.state)) return <PlatformSyncProgress />
  if (!detailed) return <PlanSummary account={account} showStoreEntry={showStoreEntry} />
  if (account.status === 'guest') return <SimpleAccountEmptyState signInPrompt />
  return <PlanDetails account={account} />
}
