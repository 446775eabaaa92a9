/*
 * Renders the notice that stands where a web page would be, with an error code if there is one and
 * a button for the browser only when the caller passes a handler for it.
 */
import { TextButton } from '../../kit/controls/button.tsx'
import { TonalButton } from '../../kit/controls/tonal-button.tsx'
import { announced } from '../../kit/status/live-region.tsx'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import './failure.css'

interface WebFailureProps {
  /** An error code for the support. */
  code?: string
  /**
   * The web view passes `prepare` here, so a retry starts over with the first document, not with
   * the one that failed.
   */
  onRetry: () => void
  onOpenInBrowser?: () => void
}

/** Replaces a page of the service that can't be shown. */
export function WebFailure({ code, onRetry, onOpenInBrowser }: WebFailureProps) {
  const texts = useAppLocalizations()
  return (
    <div className="web-failure">
      <div ref={announced}>
        <p>{texts.platformRequestFailed}</p>
        {code && <p className="code">{code}</p>}
      </div>
      <TonalButton size="section" onClick={onRetry}>
        {texts.retry}
      </TonalButton>
      {onOpenInBrowser && <TextButton onClick={onOpenInBrowser}>{texts.openInBrowser}</TextButton>}
    </div>
  )
}
