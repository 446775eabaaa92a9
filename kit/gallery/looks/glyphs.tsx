/*
 * Lists the glyphs in tiles under two sliders, beside a small bar of buttons. Size and fill reach
 * the glyphs without being passed to each one: the size as the CSS variable `--icon-size` on the
 * list, the fill through the `IconFill` around it. The bar lies outside both and keeps a state of
 * its own.
 */
import { useState } from 'react'
import { AnimatedGlyph } from '../../glyphs/animated-glyph.tsx'
import type { Glyph } from '../../glyphs/glyph.ts'
import { GlyphIcon, IconFill } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { Range } from '../range.tsx'
import './glyphs.css'
import '../tiles.css'

/**
 * `sidebar` is a function from a number to a glyph, unlike the rest, so it is taken out and shown
 * at its two ends, 0 and 1.
 */
const { sidebar, ...others } = Glyphs
const glyphs: Record<string, Glyph> = {
  sidebar: sidebar(0),
  'sidebar, open': sidebar(1),
  ...others,
}

/** Every glyph at any size, from its outline to filled, and a bar whose selected glyph fills. */
export function GlyphGallery() {
  const [size, setSize] = useState(32)
  const [fill, setFill] = useState(0)
  return (
    <>
      <div className="controls">
        <Range label="Size" min={14} max={64} value={size} onChange={setSize} />
        <Range label="Fill" max={1} step={0.01} value={fill} onChange={setFill} />
        <TabBar />
      </div>
      <div className="tiles glyph-tiles" style={{ '--icon-size': `${size}px` }}>
        <IconFill value={fill}>
          {Object.entries(glyphs).map(([name, glyph]) => (
            <p key={name} className="tile">
              <span className="glyph-stage">
                <GlyphIcon glyph={glyph} />
              </span>
              {name}
            </p>
          ))}
        </IconFill>
      </div>
    </>
  )
}

/**
 * Exactly one button is pressed at a time, and clicking it again changes nothing. The names listed
 * here must be keys of `glyphs`, as the `!` at the lookup keeps the compiler from reporting one
 * that isn't.
 */
function TabBar() {
  const [chosen, setChosen] = useState('clipboard')
  return (
    <div className="tab-bar">
      {['search', 'clipboard', 'copy', 'scissors'].map((name) => (
        <button
          key={name}
          type="button"
          aria-label={name}
          aria-pressed={name === chosen}
          onClick={() => setChosen(name)}
        >
          <AnimatedGlyph glyph={glyphs[name]!} selected={name === chosen} />
        </button>
      ))}
    </div>
  )
}
