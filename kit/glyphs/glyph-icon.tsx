import { createContext, use, useId } from 'react'
import type { Glyph, GlyphShape } from './glyph.ts'
import './glyph-icon.css'

/** The `fill` of the glyphs inside that have none of their own. */
export const IconFill = createContext<number | undefined>(undefined)

export interface GlyphIconProps {
  glyph: Glyph
  /** From 0, its outline, to 1, filled. A glyph that never fills costs much less without it. */
  fill?: number
  /** In pixels. */
  size?: number
  color?: string
}

/** Shows a glyph. Missing props are taken from `IconFill`, `--icon-size` and `--icon` of its context. */
export function GlyphIcon({ glyph, fill, size, color }: GlyphIconProps) {
  const fillAround = use(IconFill)
  const amount = fill ?? fillAround
  const isOutline = amount === undefined && !glyph.shapes.some(({ filled }) => filled)
  return (
    <svg
      className="glyph"
      data-mirrored={glyph.mirrored}
      viewBox="0 0 24 24"
      aria-hidden="true"
      style={{ '--icon-fill': amount, width: size, height: size, color }}
    >
      {isOutline ? <path d={outlineOf(glyph)} /> : <Layers glyph={glyph} />}
    </svg>
  )
}

/** All lines as one path, so that a translucent colour has no darker crossings. Each may begin with a relative move. */
function outlineOf({ shapes }: Glyph): string {
  return shapes.map(({ path }) => path).join('M0 0')
}

/** Draws the shapes as a mask, white to show and black to cut out, over one area of colour: crossings aren't darker. */
function Layers({ glyph: { shapes } }: { glyph: Glyph }) {
  const id = useId()
  const bodies = shapes.filter(({ role }) => role === 'body')
  const details = shapes.filter(({ role }) => role === 'detail')
  const strokes = shapes.filter(({ role }) => role !== 'detail')
  return (
    <>
      <mask id={id} maskUnits="userSpaceOnUse" x="0" y="0" width="24" height="24">
        {bodies.map(({ path, depth }, index) => (
          <path
            key={index}
            className="filling"
            d={path}
            style={{ clipPath: `path("${path}") view-box`, '--depth': depth }}
          />
        ))}
        {[...details, ...strokes].map(mark)}
      </mask>
      <rect width="24" height="24" mask={`url(#${id})`} />
    </>
  )
}

function mark({ role, filled, path }: GlyphShape, index: number) {
  return <path key={index} className={filled ? `${role} filled` : role} d={path} />
}
