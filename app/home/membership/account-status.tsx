/*
 * The badge and the error line that the compact and the detailed membership content have in
 * common. Both take their words from `badge`, which is how the error line knows when it would
 * repeat the badge.
 */
import { badge, isActive, type SimpleAccount } from '../../account/plan/presentation.ts'
import { error } from '../../account/session/state.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimpleStatusBadge } from '../../elements/status-badge.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'

export function AccountBadge({ account }: { account: SimpleAccount }) {
  const texts = useAppLocalizations()
  return <SimpleStatusBadge positive={isActive(account)}>{badge(account, texts)}</SimpleStatusBadge>
}

/** The account's last error message, unless the badge has the same text. */
export function AccountFailure({ account }: { account: SimpleAccount }) {
  const texts = useAppLocalizations()
  // An empty message counts as no error, just like a missing one.
  const message = error(account.state, texts)
  if (!message || message === badge(account, texts)) return null
  return <InlineMessage level="error" message={message} />
}
