import type { PebboMascotExpression, PebboMascotState } from './expression.ts'
import './rings.css'

interface RingProps {
  state: PebboMascotState
  expression: PebboMascotExpression
}

/** The effects behind the mascot: a ring that turns until the app is connected, with dots, ripples and sparks. */
export function RingsBehind(props: RingProps) {
  const { state } = props
  return (
    <span className="pebbo-rings">
      <Ring {...props} />
      {state === 'connecting' && <Three className="dots" />}
      {state === 'connected' && (
        <>
          <span className="ripple" />
          <span className="ripple" />
          <Three className="rising" />
        </>
      )}
      {state === 'failed' && <Three className="falling" />}
    </span>
  )
}

/** Repeats the front half of the ring above the mascot, so that the ring seems to go around it. */
export function RingInFront(props: RingProps) {
  return (
    <span className="pebbo-rings near">{props.state !== 'connected' && <Ring {...props} />}</span>
  )
}

function Ring({ state, expression }: RingProps) {
  const isDashed = (state === 'idle' || state === 'disconnected') && !wholeRings.has(expression)
  // The key restarts the animations of both halves in the same frame.
  return (
    <span key={state} className="tilted">
      {state === 'connecting' ? (
        <span className="ring comet" />
      ) : (
        <span className="ring" data-dashed={isDashed}>
          <svg viewBox="-50 -50 100 100">
            <circle r="50" pathLength="40" strokeDasharray={isDashed ? '0.55 0.45' : undefined} />
          </svg>
        </span>
      )}
    </span>
  )
}

const wholeRings: ReadonlySet<PebboMascotExpression> = new Set(['free', 'paid', 'expired'])

function Three({ className }: { className: string }) {
  return (
    <span className={`three ${className}`}>
      <span />
      <span />
      <span />
    </span>
  )
}
