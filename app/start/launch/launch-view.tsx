/*
 * Shows the mascot and a text for the running launch step, which is announced when it changes.
 * During the account step, the finer steps of the account take the place of the general text. When
 * the view goes, its parent element is faded in with whatever screen it then holds.
 */
import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { launchStepLabel, syncStepLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { currentLaunchStepProvider } from './launch-step.ts'
import './launch-view.css'

/** The launch screen. It isn't shown for a launch that takes less than 250 ms. */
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
      <p ref={announced}>{label}</p>
    </main>
  )
}

/** Fades in the screen that replaces this one. */
function fadeInWhatFollows(view: HTMLElement) {
  // The parent is remembered while the view is attached, since the fade has to run on an element
  // that stays.
  const place = view.parentElement
  // React calls this when it detaches the ref. The outer function is the same for every render, so
  // a new label alone doesn't start a fade.
  return () => {
    if (!prefersReducedMotion())
      place?.animate({ opacity: [0, 1] }, { duration: 250, easing: 'ease' })
  }
}
