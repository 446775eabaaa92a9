import { useProvider } from '../state/use-provider.ts'
import { launchStepLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { currentLaunchStepProvider } from './launch-step.ts'
import './launch-view.css'

/** What a person sees while the app is being launched. A quick launch is over before it appears. */
export function LaunchView() {
  const texts = useAppLocalizations()
  const step = useProvider(currentLaunchStepProvider)
  return (
    <main className="surface launch">
      <div />
      <p role="status">{step ? launchStepLabel(step, texts) : texts.loading}</p>
    </main>
  )
}
