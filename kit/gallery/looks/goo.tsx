/*
 * Shows goo in two ways, both driven by one slider: as a surface around live controls, and as a
 * bare outline computed for two rectangles. For the controls the gap is the margin on either side
 * of the middle pane, so below zero they overlap.
 */
import { useState } from 'react'
import { IconButton } from '../../controls/icon-button.tsx'
import { elasticPress } from '../../controls/press/elastic-press.ts'
import { TonalButtonTheme } from '../../controls/tonal-button.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { gooPairOutline } from '../../goo/pair-outline.ts'
import { GooPane, GooSurface } from '../../goo/surface.tsx'
import { Range } from '../range.tsx'
import './backdrop.css'
import './goo.css'

/** Pills that melt when they are near or pressed, and a drop that leaves its card. */
export function Goo() {
  const [gap, setGap] = useState(3)
  // The drop is 44 wide and 44 high and moves three units for each unit of the gap. At 3 it spans
  // 169 to 213, clear of the card, which ends at 160. At -20 it spans 100 to 144, within the
  // card's width, and at 20 it ends at 264, just the width of the drawing.
  const drop = { left: 160 + 3 * gap, top: 8, right: 204 + 3 * gap, bottom: 52 }
  return (
    <>
      <Range label="Gap" value={gap} min={-20} max={20} onChange={setGap} />
      <div className="goo-samples backdrop">
        <TonalButtonTheme size="bar">
          <GooSurface color="var(--level-card)" floating glass="pill">
            <IconButton tooltip="Paste" style={{ marginInlineEnd: gap }}>
              <GlyphIcon glyph={Glyphs.clipboard} />
            </IconButton>
            <GooPane ref={elasticPress}>Press me</GooPane>
            <IconButton tooltip="Cancel" style={{ marginInlineStart: gap }}>
              <GlyphIcon glyph={Glyphs.clear} />
            </IconButton>
          </GooSurface>
        </TonalButtonTheme>
        <svg width={264} height={120} role="img" aria-label="A card and a drop">
          <path d={gooPairOutline(card, drop, false, 24, 28)} />
        </svg>
      </div>
    </>
  )
}

const card = { left: 0, top: 16, right: 160, bottom: 120 }
