import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { launchStepLabel, syncStepLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { currentLaunchStepProvider } from './launch-step.ts'
import './launch-view.css'

/** What a person sees while the app is being launched. A quick launch is over before it appears. */
export function LaunchView() {
  const texts = useAppLocalizations()
  const step = useProvider(currentLaunchStepProvider)
  const accountStep = useProvider(platformAccountProvider, (account) => account.step)
  const label =
    step === 'account' && accountStep
      ? syncStepLabel(accountStep, texts)
      : step
        ? launchStepLabel(step, texts)
        : texts.loading
  return (
    <main className="surface launch" ref={fadeInWhatFollows}>
      <PebboMascot state="connecting" size="132px" label={texts.loading} />
      <p role="status">{label}</p>
    </main>
  )
}

/** Only after this view: a first screen that is there at once shows at once. */
function fadeInWhatFollows(view: HTMLElement) {
  const place = view.parentElement
  return () => {
    if (!prefersReducedMotion())
      place?.animate({ opacity: [0, 1] }, { duration: 250, easing: 'ease' })
  }
}
