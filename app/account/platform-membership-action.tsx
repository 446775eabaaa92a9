/*
 * Shows a button that runs the remedy offered by the current account standing. A guest reads the
 * login text in place of the remedy's own label, but the click still runs the same remedy. A
 * remedy without a run function leaves the button disabled.
 */
import { FilledButton } from '../../kit/controls/button.tsx'
import { useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { simpleAccountProvider } from './simple-account.ts'
import { simpleAccountStandingProvider } from './simple-account-standing.tsx'

/** The next step of somebody whose plan lacks what they want. */
export function PlatformMembershipAction() {
  const texts = useAppLocalizations()
  const isGuest = useProvider(simpleAccountProvider, ({ status }) => status === 'guest')
  const { remedy } = useProvider(simpleAccountStandingProvider)
  return (
    <FilledButton disabled={!remedy.run} onClick={remedy.run}>
      {isGuest ? texts.simpleLoginAccount : remedy.label(texts)}
    </FilledButton>
  )
}
