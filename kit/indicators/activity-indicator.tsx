import { joinPhase } from './join-phase.ts'
import './activity-indicator.css'

/** A spinner. It is as large as an icon in its context, unless `size` gives pixels. */
export function ActivityIndicator({ size }: { size?: number }) {
  const style = size === undefined ? undefined : { '--icon-size': `${size}px` }
  return (
    <svg
      className="activity-indicator"
      style={style}
      aria-hidden="true"
      onAnimationStart={joinPhase}
    >
      <circle className="track" />
      <circle className="arc" pathLength="1" />
    </svg>
  )
}
