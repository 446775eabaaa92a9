/*
 * Shows spinners in four sizes, a relay, a loading bar that a click toggles, and a progress bar
 * driven by a slider. The last two each have one piece of state here, which the tile's control
 * changes and its indicator displays.
 */
import { useState } from 'react'
import { ActivityIndicator } from '../../indicators/activity-indicator.tsx'
import { ActivityRelay } from '../../indicators/activity-relay.tsx'
import { LinearProgressIndicator } from '../../indicators/linear-progress-indicator.tsx'
import { LoadingBar } from '../../indicators/loading-bar.tsx'
import { SurfaceScope } from '../../theme/surface-scope.tsx'
import { Range } from '../range.tsx'
import './indicators.css'
import '../tiles.css'

/** Indicators of activity and progress. A click on the loading bar stops it and starts it again. */
export function Indicators() {
  const [loading, setLoading] = useState(true)
  // Starts at 0.4; the slider goes on to 1.3 in steps of 0.01, so the progress bar can also be
  // seen with values above 1.
  const [used, setUsed] = useState(0.4)
  return (
    <div className="indicators">
      <p className="tile">
        {[12, 16, 24, 48].map((size) => (
          <ActivityIndicator key={size} size={size} />
        ))}
      </p>
      <div className="tile">
        <ActivityRelay />
      </div>
      <button type="button" className="tile" onClick={() => setLoading(!loading)}>
        <LoadingBar active={loading} />
        {loading ? 'Loading' : 'Loaded'}
      </button>
      <div className="tile">
        <SurfaceScope level="card">
          <LinearProgressIndicator label="Used" value={used} height={8} />
        </SurfaceScope>
        <Range label="Used" max={1.3} step={0.01} value={used} onChange={setUsed} />
      </div>
    </div>
  )
}
