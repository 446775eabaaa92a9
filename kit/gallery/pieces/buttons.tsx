/*
 * Renders two panels of sample buttons. The first maps a table of label and component pairs to
 * rows with the same three states, then adds icon buttons and tooltip labels by hand. The second
 * makes a row for each key of the size table that the tonal button module exports, so a size added
 * there turns up here without a change. Only the pinned switch keeps state.
 */
import { type ComponentType, useState } from 'react'
import {
  type ButtonProps,
  FilledButton,
  OutlinedButton,
  TextButton,
} from '../../controls/button.tsx'
import { IconButton, MinIconButtonTheme } from '../../controls/icon-button.tsx'
import {
  TonalButton,
  type TonalButtonSize,
  TonalButtonTheme,
  tonalButtonSizes,
} from '../../controls/tonal-button.tsx'
import { TonalButtonGroup } from '../../controls/tonal-button-group.tsx'
import { TooltipLabel } from '../../controls/tooltip-label.tsx'
import type { Glyph } from '../../glyphs/glyph.ts'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { Panel, PanelRow } from '../panel.tsx'

/**
 * Each component has to accept ButtonProps, because LabelButtons gives them all the same children,
 * icon and disabled props. The name is the row's title and also its React key, so it must be
 * unique here.
 */
const kinds: [name: string, Button: ComponentType<ButtonProps>][] = [
  ['Filled', FilledButton],
  ['Outlined', OutlinedButton],
  ['Text', TextButton],
]

/** Each kind of button as it is, with an icon, and switched off; and those of bars and sections, in their sizes. */
export function Buttons() {
  return (
    <>
      <LabelButtons />
      <TonalButtons />
    </>
  )
}

function LabelButtons() {
  return (
    <Panel>
      {kinds.map(([name, Button]) => (
        <PanelRow key={name} name={name}>
          <Button>Connect</Button>
          <Button icon={<GlyphIcon glyph={Glyphs.copy} />}>Copy</Button>
          <Button disabled>Disabled</Button>
        </PanelRow>
      ))}
      <PanelRow name="Icon">
        <IconButton tooltip="Search">
          <GlyphIcon glyph={Glyphs.search} />
        </IconButton>
        <IconSwitch glyph={Glyphs.clipboard} name="Pinned" />
        <IconButton tooltip="Nothing to cut" disabled>
          <GlyphIcon glyph={Glyphs.scissors} />
        </IconButton>
        <MinIconButtonTheme>
          <IconButton tooltip="Small">
            <GlyphIcon glyph={Glyphs.copy} />
          </IconButton>
        </MinIconButtonTheme>
      </PanelRow>
      <PanelRow name="TooltipLabel">
        <div className="narrow">
          <TooltipLabel label="🇯🇵 Tokyo, the line of a provider who likes long names, over Singapore" />
        </div>
        <div className="narrow">
          <TooltipLabel label="🇫🇷 Paris" />
        </div>
      </PanelRow>
    </Panel>
  )
}

/**
 * Shows a size by two routes: a TonalButtonTheme around an IconButton and a FilledButton that get
 * no size of their own, and the size prop of TonalButtonGroup and TonalButton.
 */
function TonalButtons() {
  return (
    <Panel>
      {Object.keys(tonalButtonSizes).map((name) => {
        // Object.keys returns plain strings, so the cast gives the key its type back; it holds as
        // long as the table has no keys but sizes.
        const size = name as TonalButtonSize
        return (
          <PanelRow key={size} name={size}>
            <TonalButtonTheme size={size}>
              <IconButton tooltip="Back">
                <GlyphIcon glyph={Glyphs.backChevron} />
              </IconButton>
              <FilledButton>Save</FilledButton>
            </TonalButtonTheme>
            <TonalButtonGroup size={size}>
              <IconButton tooltip="Search">
                <GlyphIcon glyph={Glyphs.search} />
              </IconButton>
              <IconButton tooltip="Select all">
                <GlyphIcon glyph={Glyphs.selectAll} />
              </IconButton>
              <IconButton tooltip="More">
                <GlyphIcon glyph={Glyphs.more} />
              </IconButton>
            </TonalButtonGroup>
            <TonalButton size={size} icon={<GlyphIcon glyph={Glyphs.copy} />}>
              Copy
            </TonalButton>
            <TonalButton size={size} disabled>
              Disabled
            </TonalButton>
          </PanelRow>
        )
      })}
    </Panel>
  )
}

/**
 * Holds its state itself, so a click renders this button again and not the whole panel. Selection
 * and fill come from the same flag: it starts on with fill 1, and the first click makes it
 * unselected with fill 0.
 */
function IconSwitch({ glyph, name }: { glyph: Glyph; name: string }) {
  const [on, setOn] = useState(true)
  return (
    <IconButton tooltip={name} isSelected={on} onClick={() => setOn(!on)}>
      <GlyphIcon glyph={glyph} fill={on ? 1 : 0} />
    </IconButton>
  )
}
