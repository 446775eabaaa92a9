import { type CSSProperties, useId } from 'react'
import type { Glyph, GlyphShape } from './glyph.ts'
import './glyph-icon.css'

export interface GlyphIconProps {
  glyph: Glyph
  /** From 0, its outline, to 1, filled. */
  fill?: number
  /** In pixels. */
  size?: number
  color?: string
}

/** Shows a glyph. What isn't told here comes from `--icon-fill`, `--icon-size` and `--icon` of the place it is in. */
export function GlyphIcon({ glyph, fill, size, color }: GlyphIconProps) {
  const id = useId()
  const bodies = glyph.shapes.filter(({ role }) => role === 'body')
  const details = glyph.shapes.filter(({ role }) => role === 'detail')
  const strokes = glyph.shapes.filter(({ role }) => role !== 'detail')
  return (
    <svg
      className="glyph"
      data-mirrored={glyph.mirrored}
      viewBox="0 0 24 24"
      aria-hidden="true"
      style={{ '--icon-fill': fill, width: size, height: size, color } as CSSProperties}
    >
      {/* White draws and black cuts out. The colour is laid on once, so that a thin one has no darker crossings. */}
      <mask id={id} maskUnits="userSpaceOnUse" x="0" y="0" width="24" height="24">
        {bodies.map(({ path, depth }, index) => (
          <path
            key={index}
            className="filling"
            d={path}
            style={{ clipPath: `path("${path}") view-box`, '--depth': depth } as CSSProperties}
          />
        ))}
        {[...details, ...strokes].map(mark)}
      </mask>
      <rect width="24" height="24" mask={`url(#${id})`} />
    </svg>
  )
}

function mark({ role, filled, path }: GlyphShape, index: number) {
  return <path key={index} className={filled ? `${role} filled` : role} d={path} />
}
