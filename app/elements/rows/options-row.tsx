/*
 * Puts a native `<select>` into a list row. The caller owns the choice: a selection is reported
 * through `onChange`, and shows once it comes back as `value`.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ListRow } from '../../../kit/lists/list-row.tsx'
import { AppGlyphs } from '../app-glyphs.ts'
import './options-row.css'

interface OptionsRowProps<Value extends string> {
  glyph: Glyph
  title: string
  /**
   * Have to be distinct, since each one serves as a React key and as the value of its `<option>`.
   */
  options: readonly Value[]
  /** May be none of the options, and is shown all the same. */
  value: Value
  labelOf: (value: Value) => string
  onChange: (value: Value) => void
}

/** A row that shows a choice, and lets the person choose otherwise. */
export function OptionsRow<Value extends string>(props: OptionsRowProps<Value>) {
  const { glyph, title, options, value, labelOf, onChange } = props
  // With options `a` and `b` and the value `c`, a hidden option `c` comes first, so its label is
  // shown but not offered. Without it, React would select `a`.
  const select = (
    <select
      className="options"
      aria-label={title}
      value={value}
      onChange={(event) => onChange(event.target.value as Value)}
    >
      {!options.includes(value) && (
        <option value={value} hidden>
          {labelOf(value)}
        </option>
      )}
      {options.map((option) => (
        <option key={option} value={option}>
          {labelOf(option)}
        </option>
      ))}
    </select>
  )
  return (
    <ListRow
      leading={<GlyphIcon glyph={glyph} />}
      title={title}
      control={
        <>
          {select}
          <GlyphIcon glyph={AppGlyphs.upDown} size={18} />
        </>
      }
    />
  )
}
