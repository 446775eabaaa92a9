import { joinPhase } from './join-phase.ts'
import './activity-relay.css'

/** The loading animation of a page or a list: three shapes that jump in turn. */
export function ActivityRelay() {
  return (
    <div className="activity-relay" aria-hidden="true">
      {runners.map((outline, turn) => (
        <span key={turn} style={{ '--turn': turn }} onAnimationStart={joinPhase}>
          <svg viewBox="-1 -1 2 2">
            <path d={outline} />
          </svg>
        </span>
      ))}
    </div>
  )
}

const runners = [
  () => 1,
  (angle: number) => 1 + 0.055 * Math.cos(12 * angle),
  (angle: number) =>
    0.92 / (Math.abs(Math.cos(angle)) ** 4.5 + Math.abs(Math.sin(angle)) ** 4.5) ** (1 / 4.5),
].map(outlineOf)

/** A closed outline by its distance from the centre in each direction. */
function outlineOf(radiusAt: (angle: number) => number): string {
  const points = Array.from({ length: 96 }, (_, step) => {
    const angle = (2 * Math.PI * step) / 96
    const radius = radiusAt(angle)
    return `${(radius * Math.cos(angle)).toFixed(4)} ${(radius * Math.sin(angle)).toFixed(4)}`
  })
  return `M${points.join('L')}Z`
}
