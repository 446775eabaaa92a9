/*
 * Shows what is known of a line's delay: a running test first, then no result, a failure or the
 * milliseconds. Both providers are asked with the same line and test URL, so the progress and the
 * value belong to the same test. The text and the data attributes for the stylesheet come from
 * these two values.
 */
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { delayProvider } from '../../lines/delays/delays.ts'
import { delayTestPhaseProvider } from '../../lines/delays/pending-delay-tests.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { delayFailureText } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './line-delay.css'

interface LineDelayProps {
  line: string
  /** The test URL of the line's group. */
  testUrl: string | null
  /** Omits the label, for lists. */
  compact?: boolean
}

/** The result of a line's delay test. */
export function LineDelay({ line, testUrl, compact = false }: LineDelayProps) {
  const texts = useAppLocalizations()
  const delay = useProvider(delayProvider(line, testUrl))
  const isTesting = useProvider(delayTestPhaseProvider(line, testUrl), (phase) => phase !== null)
  const value = () => {
    // A running test hides an earlier result, although `data-quality` still follows that result.
    if (isTesting) return compact ? <ActivityIndicator size={16} /> : '…'
    if (delay === null) return '—'
    return delay < 1 ? delayFailureText(delay, texts) : `${delay} ms`
  }
  return (
    <span
      className="line-delay"
      data-compact={compact}
      data-testing={isTesting}
      data-quality={qualityOf(delay)}
    >
      {!compact && texts.delay} {value()}
    </span>
  )
}

/**
 * Values below 1 are failures, so they must be ruled out before the comparison with 600: -1 gives
 * "failed", 599 "quick" and 600 "slow".
 */
function qualityOf(delay: number | null): 'failed' | 'slow' | 'quick' | undefined {
  if (delay === null) return undefined
  if (delay < 1) return 'failed'
  return delay < 600 ? 'quick' : 'slow'
}
