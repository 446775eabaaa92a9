import { TextButton } from '../../../kit/controls/button.tsx'
import { SurfaceScope } from '../../../kit/theme/surface-scope.tsx'
import {
  accountName,
  badge,
  isActive,
  simpleAccountProvider,
  summary,
} from '../../account/plan/presentation.ts'
import { error } from '../../account/session/state.ts'
import { BrandLogo } from '../../elements/icons/brand-logo.tsx'
import { SimpleStatusBadge } from '../../elements/status-badge.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { openSimpleStore } from '../../store/open-store.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './account-card.css'

/** Says what plan the person has, and leads to the sign-in and to the store. */
export function AccountCard() {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  const container = useContainer()
  const isGuest = account.status === 'guest'
  const failure = error(account.state, texts)
  return (
    <SurfaceScope level="card">
      <section className="account-card" aria-label={texts.platformAccount}>
        <span className="tile">
          <BrandLogo size={34} />
        </span>
        <div role="status">
          <small>{account.state.subscription?.email ?? texts.simpleWelcome}</small>
          <b>{accountName(account, texts)}</b>
          {failure ? <p className="failure">{failure}</p> : <p>{summary(account, texts)}</p>}
        </div>
        <div className="ways">
          {!isGuest && (
            <SimpleStatusBadge positive={isActive(account)}>
              {badge(account, texts)}
            </SimpleStatusBadge>
          )}
          {isGuest && (
            <TextButton onClick={() => openSimpleStore(container)}>{texts.simpleStore}</TextButton>
          )}
          <PlatformMembershipAction compact />
        </div>
      </section>
    </SurfaceScope>
  )
}
