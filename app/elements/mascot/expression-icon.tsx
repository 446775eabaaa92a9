import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { mascotLooks, type PebboMascotExpression } from './expression.ts'
import { Pebbo } from './pebbo.tsx'
import './expression-icon.css'

interface PebboExpressionIconProps {
  expression: PebboMascotExpression
  /** The width in pixels. */
  size: number
}

/** The mascot without animation, with the symbol of its expression. It is hidden from screen readers. */
export function PebboExpressionIcon({ expression, size }: PebboExpressionIconProps) {
  const { color, symbol } = mascotLooks[expression]
  const style = { '--size': `${size}px`, '--icon': `var(--${color})` }
  return (
    <span className="pebbo-expression-icon" style={style} aria-hidden="true">
      <Pebbo expression={expression} />
      {symbol && <GlyphIcon glyph={symbol} />}
    </span>
  )
}
