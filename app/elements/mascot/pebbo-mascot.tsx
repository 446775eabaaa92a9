import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { mascotLooks, type PebboMascotExpression, type PebboMascotState } from './expression.ts'
import { Pebbo } from './pebbo.tsx'
import { RingInFront, RingsBehind } from './rings.tsx'
import { useEntry } from './use-entry.ts'
import './pebbo-mascot.css'

interface PebboMascotProps {
  state: PebboMascotState
  /** By default, the expression that belongs to the state. */
  expression?: PebboMascotExpression
  /** The width as a CSS length. */
  size: string
  /** The text for screen readers. Without it, the mascot is hidden from them. */
  label?: string
}

/** The animated mascot, which shows the state of the connection. */
export function PebboMascot({ state, expression, size, label }: PebboMascotProps) {
  const shown = expression ?? (state === 'idle' ? 'disconnected' : state)
  const { color, symbol } = mascotLooks[shown]
  const style = { '--size': size, '--accent': `var(--${color})` }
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
      <RingsBehind state={state} expression={shown} />
      <span className="actor">
        <span className="pose">
          <span className="breath">
            <Pebbo expression={shown} />
          </span>
        </span>
      </span>
      <RingInFront state={state} expression={shown} />
      {symbol && (
        <span className="symbol">
          <GlyphIcon glyph={symbol} />
        </span>
      )}
    </span>
  )
}
