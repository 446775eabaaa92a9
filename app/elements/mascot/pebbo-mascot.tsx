import { type CSSProperties, useEffect, useRef } from 'react'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import { mascotLooks, type PebboMascotExpression } from './expression.ts'
import { Pebbo } from './pebbo.tsx'
import './pebbo-mascot.css'

type PebboMascotState = 'idle' | 'connecting' | 'connected' | 'disconnected' | 'failed'

interface PebboMascotProps {
  state: PebboMascotState
  /** That of the state when this is missing. */
  expression?: PebboMascotExpression
  /** The width, as a style sheet writes it. */
  size: string
  /** Says what it shows. A mascot without one only decorates. */
  label?: string
}

/** The mascot as it lives through the connection. */
export function PebboMascot({ state, expression, size, label }: PebboMascotProps) {
  const shown = expression ?? (state === 'idle' ? 'disconnected' : state)
  const { color, symbol } = mascotLooks[shown]
  const style = { '--size': size, '--accent': `var(--${color})` } as CSSProperties
  return (
    <span
      ref={useEntry(state, shown)}
      className="pebbo-mascot"
      data-state={state === 'idle' ? 'disconnected' : state}
      data-faded={!expression}
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
      style={style}
    >
      <span className="shadow" />
      <span className="glow" />
      <span className="ripple" />
      <span className="ripple" />
      <span className="tilted">
        <Ring state={state} isWhole={wholeRings.has(shown)} />
      </span>
      <span className="actor">
        <span className="pose">
          <Pebbo expression={shown} />
        </span>
      </span>
      {symbol && (
        <span className="symbol">
          <GlyphIcon glyph={symbol} />
        </span>
      )}
    </span>
  )
}

const wholeRings: ReadonlySet<PebboMascotExpression> = new Set(['free', 'paid', 'expired'])

/** Turns around the mascot while it waits, and closes when the connection stands. */
function Ring({ state, isWhole }: { state: PebboMascotState; isWhole: boolean }) {
  if (state === 'connecting') return <span className="ring comet" />
  const isDashed = (state === 'idle' || state === 'disconnected') && !isWhole
  return (
    <span className="ring" data-dashed={isDashed}>
      <svg viewBox="-50 -50 100 100">
        <circle r="50" pathLength="40" strokeDasharray={isDashed ? '0.55 0.45' : undefined} />
      </svg>
    </span>
  )
}

/** Greets each change with a movement of its own; what is there from the beginning just stands there. */
function useEntry(state: PebboMascotState, expression: PebboMascotExpression) {
  const mascot = useRef<HTMLSpanElement>(null)
  const latest = useRef({ state, expression })
  useEffect(() => {
    const { state: former, expression: formerExpression } = latest.current
    latest.current = { state, expression }
    if (former === state && formerExpression === expression) return
    const entry = entries[state]
    if (!entry || prefersReducedMotion()) return
    const { duration, keyframes } = entry
    mascot.current!.querySelector('.pose')!.animate(
      keyframes.map((keyframe) => ({
        easing: 'cubic-bezier(0.645, 0.045, 0.355, 1)',
        ...keyframe,
      })),
      duration,
    )
    if (state !== 'connected') return
    mascot.current!.querySelectorAll('.ripple').forEach((ripple, index) => {
      ripple.animate(
        [
          { opacity: 0.55, scale: 0.7 },
          { opacity: 0, scale: 1.9 },
        ],
        { duration: 810, delay: index * 140, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' },
      )
    })
  }, [state, expression])
  return mascot
}

interface Entry {
  readonly duration: number
  readonly keyframes: Keyframe[]
}

const settle: Entry = {
  duration: 460,
  keyframes: [
    { transform: 'translateY(2px) rotateX(5deg) scale(0.94)' },
    { transform: 'translateY(14px) rotateX(5deg) scale(0.94)', offset: 0.7 },
    { transform: 'translateY(12px) rotateX(5deg) scale(0.94)' },
  ],
}

const shake = [
  [0, 0, 0],
  [0.12, -8, -2.5],
  [0.28, 7, 2.2],
  [0.44, -4, -1.4],
  [0.62, 2, 0.7],
  [0.8, -1, 0],
  [1, 0, 0],
].map(([offset, x, angle]) => ({
  offset,
  transform: `translate(${x}px, 6px) rotateX(2deg) rotate(${angle}deg) scale(0.96)`,
}))

const entries: Partial<Record<PebboMascotState, Entry>> = {
  idle: settle,
  disconnected: settle,
  connected: {
    duration: 720,
    keyframes: [
      { transform: 'translateY(-36px) rotateX(-8deg) scale(1, 0.94)' },
      { transform: 'translateY(0) rotateX(0deg) scale(1.08, 0.86)', offset: 0.42 },
      { transform: 'translateY(-4px) rotateX(0deg) scale(0.96, 1.06)', offset: 0.66 },
      { transform: 'translateY(0) rotateX(0deg) scale(1, 1)' },
    ],
  },
  failed: { duration: 460, keyframes: shake },
}
