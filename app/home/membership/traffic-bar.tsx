/*
 * Draws the figures that `trafficFigures` works out for an account. The text above the bar tells
 * what remains, whereas the bar fills with what is used. The colour comes from the level in the
 * same figures.
 */
import { LinearProgressIndicator } from '../../../kit/indicators/linear-progress-indicator.tsx'
import {
  remainingLabel,
  remainingTraffic,
  type SimpleAccount,
} from '../../account/plan/presentation.ts'
import { traffic, trafficText } from '../../common/traffic-show.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { trafficFigures } from './traffic-figures.ts'
import './traffic-bar.css'

/** The remaining traffic, and a bar that shows the used share. */
export function TrafficBar({ account }: { account: SimpleAccount }) {
  const texts = useAppLocalizations()
  const figures = trafficFigures(account)
  if (!figures) return null
  // The fractions are limited separately and needn't add up to 1. With an allowance of 0 both are
  // 0: an empty bar at 0%. With 1200 of 1000 bytes used the bar is full, but the text below it
  // still gives the real amount.
  const { used, allowance, usedFraction, remainingFraction, level } = figures
  const { value, unit } = remainingTraffic(account)
  // A share between 0 and 1% has its own text, since 0.004 would otherwise round to 0% with
  // traffic still left.
  return (
    <div className="traffic-bar">
      <div className="meta-row">
        <div className="stack">
          <span>{remainingLabel(account, texts)}</span>
          <span className="figure" role="group" aria-label={texts.simpleRemainingTraffic}>
            <b>{value}</b> {unit}
          </span>
        </div>
        <span>
          {remainingFraction > 0 && remainingFraction < 0.01
            ? texts.simpleRemainingLessOne
            : texts.simpleRemainingPercent(Math.round(remainingFraction * 100))}
        </span>
      </div>
      <LinearProgressIndicator
        label={texts.usedTraffic}
        value={usedFraction}
        height={6}
        color={`var(--${level})`}
      />
      <div className="meta-row">
        <span>{`${texts.simpleUsedTraffic} ${trafficText(traffic(used))}`}</span>
        <span>{`${texts.simpleTotalTraffic} ${trafficText(traffic(allowance))}`}</span>
      </div>
    </div>
  )
}
