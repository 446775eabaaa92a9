/*
 * Fills two columns with sample rows: sections with titles, footers and controls in the first, and
 * long texts, an error, a section without rows and rows outside of any section in the second. Two
 * pieces of state run through both columns, a flag behind the controls and a count of taps, so an
 * action in one column can show in the other.
 */
import { useState } from 'react'
import { Checkbox } from '../../controls/checkbox.tsx'
import { Switch } from '../../controls/switch.tsx'
import { TonalButton } from '../../controls/tonal-button.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { ListRow } from '../../lists/list-row.tsx'
import { ListSection } from '../../lists/list-section.tsx'
import './lists.css'

/** Rows with all that they can hold, alone and in sections. */
export function Lists() {
  // Shared by the Switch in the first column and the Checkbox in the second, so the two always
  // agree.
  const [on, setOn] = useState(true)
  // Shown in the subtitle of the second row and raised by every row that has open as its tap;
  // Reset sets it to 0. That button sits in a row that also opens on a tap, so its click must not
  // count as the row's: with both run in that order from 3, the count would end at 4.
  const [opened, setOpened] = useState(0)
  const open = () => setOpened(opened + 1)
  // One element used as the trailing part of several rows, which keeps its size the same in all of
  // them.
  const chevron = <GlyphIcon glyph={Glyphs.chevron} size={16} />
  return (
    <div className="lists">
      <div>
        <ListSection title="General" footer="Each line of this list is a row of its own.">
          <ListRow
            leading={<GlyphIcon glyph={Glyphs.search} />}
            title="Opens a page"
            trailing={chevron}
            onTap={open}
          />
          <ListRow
            leading={<GlyphIcon glyph={Glyphs.clipboard} />}
            title="Opens another"
            subtitle={`Opened ${opened} times`}
            trailing={chevron}
            onTap={open}
          />
          <ListRow
            leading={<GlyphIcon glyph={Glyphs.copy} />}
            title="Start with the system"
            subtitle="The whole row operates its control"
            control={<Switch value={on} onChange={setOn} />}
          />
          <ListRow title="Version" trailing="1.0.0" />
        </ListSection>
        <ListSection>
          <ListRow title="Alone in its group" onTap={open} trailing={chevron} />
        </ListSection>
      </div>
      <div>
        <ListSection title="A title that is far too long for the room that there is beside or below it, and goes on to be cut after two lines">
          <ListRow title="Address" trailing="10.0.0.1" />
          <ListRow title="Port" trailing="Not a number" error />
          <ListRow
            title="A row with a very long title that needs more than one line, whatever its width"
            subtitle="And a subtitle of some length, so that both of them have to break somewhere"
            trailing="With a long text at its end as well"
            alignment="top"
          />
          <ListRow
            title="With a button of its own"
            onTap={open}
            trailing={
              <TonalButton size="section" onClick={() => setOpened(0)}>
                Reset
              </TonalButton>
            }
          />
        </ListSection>
        <ListSection title="Never shown" footer="As there are no rows.">
          {null}
        </ListSection>
        <div className="bare">
          <ListRow
            leading={<GlyphIcon glyph={Glyphs.clear} />}
            title="Outside of a group"
            control={<Checkbox value={on} onChange={setOn} />}
          />
          <ListRow title="Rows have no card and no lines" onTap={open} />
        </div>
      </div>
    </div>
  )
}
