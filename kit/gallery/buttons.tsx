/*
 * Shows sample buttons in rows: one row for each entry of a table of text buttons, built by the
 * same markup, then a row of icon buttons. A further kind of button therefore needs only a further
 * entry in the table. Apart from one icon button that holds its own state, the samples have no
 * click handler and do nothing when pressed.
 */
import { type ComponentType, useState } from 'react'
import { type ButtonProps, FilledButton, OutlinedButton, TextButton } from '../controls/button.tsx'
import { IconButton } from '../controls/icon-button.tsx'
import type { Glyph } from '../glyphs/glyph.ts'
import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import './controls.css'

const kinds: [name: string, Button: ComponentType<ButtonProps>][] = [
  ['Filled', FilledButton],
  ['Outlined', OutlinedButton],
  ['Text', TextButton],
]

/** Each kind of button as it is, with an icon, and switched off. */
export function Buttons() {
  return (
    <div className="control-panel">
      {kinds.map(([name, Button]) => (
        <div key={name} className="control-row">
          <code>{name}</code>
          <Button>Connect</Button>
          <Button icon={<GlyphIcon glyph={Glyphs.copy} />}>Copy</Button>
          <Button disabled>Disabled</Button>
        </div>
      ))}
      <div className="control-row">
        <code>Icon</code>
        <IconButton tooltip="Search">
          <GlyphIcon glyph={Glyphs.search} />
        </IconButton>
        <IconSwitch glyph={Glyphs.clipboard} name="Pinned" />
        <IconButton tooltip="Nothing to cut" disabled>
          <GlyphIcon glyph={Glyphs.scissors} />
        </IconButton>
      </div>
    </div>
  )
}

/**
 * Starts switched on. The one state goes to the button as `isSelected` and to the glyph as a fill
 * of 1 or 0, so the two can't disagree.
 */
function IconSwitch({ glyph, name }: { glyph: Glyph; name: string }) {
  const [on, setOn] = useState(true)
  return (
    <IconButton tooltip={name} isSelected={on} onClick={() => setOn(!on)}>
      <GlyphIcon glyph={glyph} fill={on ? 1 : 0} />
    </IconButton>
  )
}
