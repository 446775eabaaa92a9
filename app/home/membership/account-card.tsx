/*
 * Shows who is signed in, in a small card beside the brand logo. The account comes from its
 * provider, and `person` turns it into one of three contents: progress, a sign-in button or the
 * e-mail address.
 */
import { Card } from '../../../kit/controls/card.tsx'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { restoring } from '../../account/session/state.ts'
import { BrandLogo } from '../../elements/icons/brand-logo.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PlatformSyncProgress } from './sync-progress.tsx'
import './account-card.css'

/** A card with the account's e-mail address, or a button to sign in. */
export function PlatformAccountCard() {
  const texts = useAppLocalizations()
  const account = useProvider(platformAccountProvider)
  const person = () => {
    // Comes before the session check, so that a restore shows its progress whether or not a
    // session is known yet.
    if (restoring(account)) return <PlatformSyncProgress alignment="start" />
    if (account.session === null) return <PlatformMembershipAction compact />
    // Lets a long e-mail address wrap before its "@".
    const [name, ...domain] = (account.subscription?.email ?? texts.brandName).split(/(?=@)/)
    return (
      <b className="two-lines">
        {name}
        <wbr />
        {domain}
      </b>
    )
  }
  return (
    <Card passive radius={24} className="account-card">
      <span className="tile">
        <BrandLogo size={46} />
      </span>
      {person()}
    </Card>
  )
}
