/*
 * Stands in for an account's content while it is being restored or loaded: a spinner with the name
 * of the current step, announced to screen readers.
 */
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { syncStepLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import '../../elements/text.css'
import './sync-progress.css'

/** Shows the current step of the sign-in or refresh. */
export function PlatformSyncProgress({ alignment = 'center' }: { alignment?: 'start' | 'center' }) {
  const texts = useAppLocalizations()
  // Without a step there is no label, and the spinner stands alone.
  const step = useProvider(platformAccountProvider, (account) => account.step)
  return (
    <div className="sync-progress" ref={announced} style={{ justifyContent: alignment }}>
      <ActivityIndicator size={18} />
      {step && syncStepLabel(step, texts)}
    </div>
  )
}
