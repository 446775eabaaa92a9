import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import { announced } from '../../kit/status/live-region.tsx'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import './waiting.css'

/** The spinner in place of content that is still loading. */
export function Waiting() {
  return (
    <div
      ref={announced}
      className="content-waiting"
      role="progressbar"
      aria-label={useAppLocalizations().loading}
    >
      <ActivityIndicator size={24} />
    </div>
  )
}
