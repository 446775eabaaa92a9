/*
 * Sets out controls of the size `bar` and one pane of glass for each style on a common backdrop.
 * The two pieces of state are independent: one decides whether the group of panes is inert, the
 * other whether the first icon button is selected. No glass quality is set here.
 */
import { useState } from 'react'
import { FilledButton } from '../../controls/button.tsx'
import { IconButton } from '../../controls/icon-button.tsx'
import { Switch } from '../../controls/switch.tsx'
import { TonalButtonTheme } from '../../controls/tonal-button.tsx'
import { TonalButtonGroup } from '../../controls/tonal-button-group.tsx'
import { LiquidGlassFade } from '../../glass/fade.tsx'
import { LiquidGlass } from '../../glass/liquid-glass.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import './backdrop.css'
import './glass.css'

/**
 * Each name is used three times: as the key of the sample, as the style of its pane and as the
 * caption. `as const` keeps the names literal, so that they fit the type of the `style` property.
 */
const styles = [
  'regular',
  'tinted',
  'pill',
  'banner',
  'menu',
  'alert',
  'lens',
  'lensContent',
] as const

/** Every style of glass, once it is turned on above. Banners, pages and routes have theirs too. */
export function Glass() {
  const [shown, setShown] = useState(true)
  const [selected, setSelected] = useState(true)
  // The switch makes the fade around the panes inert instead of taking them out of the tree, so
  // the panes stay mounted while hidden. Only `menu` and `alert` are given a radius, 24; for the
  // other styles it is undefined and left to the glass itself.
  return (
    <div className="glass-samples backdrop">
      <Switch aria-label="Show the panes" value={shown} onChange={setShown} />
      <TonalButtonTheme size="bar">
        <IconButton tooltip="Select" isSelected={selected} onClick={() => setSelected(!selected)}>
          <GlyphIcon glyph={Glyphs.search} />
        </IconButton>
        <TonalButtonGroup size="bar">
          <IconButton tooltip="Paste">
            <GlyphIcon glyph={Glyphs.clipboard} />
          </IconButton>
          <IconButton tooltip="Clear">
            <GlyphIcon glyph={Glyphs.clear} />
          </IconButton>
        </TonalButtonGroup>
        <FilledButton>Save</FilledButton>
        <FilledButton disabled>Save</FilledButton>
      </TonalButtonTheme>
      <LiquidGlassFade inert={!shown}>
        {styles.map((style) => (
          <div key={style} className="sample">
            <LiquidGlass
              style={style}
              radius={style === 'menu' || style === 'alert' ? 24 : undefined}
              glows
            />
            <span>{style}</span>
          </div>
        ))}
      </LiquidGlassFade>
    </div>
  )
}
