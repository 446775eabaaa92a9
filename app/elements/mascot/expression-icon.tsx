import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { mascotLooks, type PebboMascotExpression } from './expression.ts'
import { Pebbo } from './pebbo.tsx'
import './expression-icon.css'

interface PebboExpressionIconProps {
  expression: PebboMascotExpression
  /** In pixels. */
  size: number
}

/** The mascot standing still, with the sign of its expression. It only decorates. */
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
