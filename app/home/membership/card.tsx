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
  /** With the traffic and the dates. */
  detailed?: boolean
  /** Lets a guest look into the store from the compact card. */
  showStoreEntry?: boolean
}

/** Says what plan the person has, and what they can do about it. */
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
