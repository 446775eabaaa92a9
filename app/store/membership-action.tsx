import { FilledButton } from '../../kit/controls/button.tsx'
import { simpleAccountProvider } from '../account/plan/presentation.ts'
import { useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { nextStepProvider } from './next-step.tsx'

/** The next step of somebody whose plan lacks what they want. */
export function PlatformMembershipAction() {
  const texts = useAppLocalizations()
  const isGuest = useProvider(simpleAccountProvider, ({ status }) => status === 'guest')
  const nextStep = useProvider(nextStepProvider)
  return (
    <FilledButton disabled={!nextStep.run} onClick={nextStep.run}>
      {isGuest ? texts.simpleLoginAccount : nextStep.label(texts)}
    </FilledButton>
  )
}
