/*
 * Draws a random shape with a glyph and a ring of marks, and holds no animation code of its own.
 * The look is picked once per mount; what the style sheet needs then goes out as custom
 * properties: the easings and the number of marks on the outer element, and each mark's place on
 * its group. Only the 'morph' entrance draws its shape through `Unfolding`, which adds a circle to
 * start from.
 */
import { useState } from 'react'
import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { cssEasing } from '../motion/css-easing.ts'
import { MaterialShapes } from '../shapes/material-shapes.ts'
import { Morph } from '../shapes/morph.ts'
import type { RoundedPolygon } from '../shapes/rounded-polygon.ts'
import { type Accent, accentLayouts } from './accents.ts'
import type { Illustration } from './illustration.ts'
import './empty-illustration.css'

interface EmptyIllustrationProps {
  illustration: Illustration
  /** Whether it has an entrance animation. */
  enters: boolean
}

/** A soft shape with a glyph in it and a few marks around. Its look and its entrance animation are random. */
export function EmptyIllustration({ illustration, enters }: EmptyIllustrationProps) {
  // The initializer runs only on mount, so drawing again doesn't pick another look, and a later
  // change of `enters` has no effect.
  const [look] = useState(() => ({
    entrance: enters ? oneOf(entrances) : undefined,
    shape: MaterialShapes[oneOf(shapeNames)],
    accents: oneOf(accentLayouts),
  }))
  const { entrance, shape, accents } = look
  return (
    <div
      className="empty-illustration"
      data-error={illustration.isError}
      data-entrance={entrance}
      aria-hidden="true"
      style={{ ...easings, '--accents': accents.length }}
    >
      <svg viewBox="-0.5 -0.5 1 1">
        <g className="shape">
          {entrance === 'morph' ? <Unfolding shape={shape} /> : <path d={shape.toPath()} />}
        </g>
        {accents.map(accentView)}
      </svg>
      <GlyphIcon glyph={illustration.glyph} fill={1} />
    </div>
  )
}

const entrances = ['spin', 'morph', 'orbit'] as const
const shapeNames = Object.keys(MaterialShapes) as (keyof typeof MaterialShapes)[]

/**
 * `Math.random()` stays below 1, so the index ends at `length - 1`. The list must not be empty:
 * `!` only quiets the type checker.
 */
function oneOf<T>(choices: readonly T[]): T {
  return choices[Math.floor(Math.random() * choices.length)]!
}

/** Swings past its end and back, the faster the shorter the period. */
const elastic = (period: number) =>
  cssEasing(
    (progress) =>
      2 ** (-10 * progress) * Math.sin(((progress - period / 4) * 2 * Math.PI) / period) + 1,
  )
/**
 * With a period of 0.6, progress 0 gives sin(-π/2) + 1 = 0, progress 0.3 gives 2^-3 + 1 = 1.125,
 * past the end, and progress 1 gives about 1.0005.
 */
const easings = { '--elastic': elastic(0.6), '--quick-elastic': elastic(0.5) }

/** A shape that begins as a circle. */
function Unfolding({ shape }: { shape: RoundedPolygon }) {
  // Both outlines come from one morph, at 0 and at 1, since CSS can blend two paths only if their
  // commands match. The circle is a CSS `path()` value, the other a plain `d` attribute.
  const [{ circle, outline }] = useState(() => {
    const morph = new Morph(MaterialShapes.circle, shape)
    return { circle: `path("${morph.toPath(0)}")`, outline: morph.toPath(1) }
  })
  return <path d={outline} style={{ '--circle': circle }} />
}

function accentView(
  [{ path, weight = 0, faint = false }, x, y, size, turn]: Accent,
  index: number,
) {
  // The place in polar form, so that an angle and a distance can change separately. A mark at
  // (0.43, 0.12) gets about 0.27rad and 0.446px; within the SVG, a px is a unit of the view box,
  // which is 1 wide.
  const place = {
    '--index': index,
    '--angle': `${Math.atan2(y, x)}rad`,
    '--distance': `${Math.hypot(x, y)}px`,
    '--size': size,
    '--turn': `${turn}rad`,
  }
  return (
    <g key={index} className="accent" style={place}>
      <path
        d={path}
        strokeWidth={weight}
        fillOpacity={weight > 0 ? 0 : 1}
        opacity={faint ? 0.4 : 1}
      />
    </g>
  )
}
