import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import './waiting.css'

/** Stands in the place of what the service has yet to tell. */
export function Waiting() {
  return (
    <div className="store-waiting" role="progressbar" aria-label={useAppLocalizations().loading}>
      <ActivityIndicator size={24} />
    </div>
  )
}
