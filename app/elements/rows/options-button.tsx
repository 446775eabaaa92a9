import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { AppGlyphs } from '../app-glyphs.ts'
import './options-button.css'

export interface OptionsProps<Value> {
  title: string
  options: readonly Value[]
  /** May be none of the options, and is shown all the same. */
  value: Value
  optionLabel: (value: Value) => string
  onChanged: (value: Value) => void
}

/** Shows what is chosen, and opens the other choices. */
export function OptionsButton<Value>(props: OptionsProps<Value>) {
  const { title, options, value, optionLabel, onChanged } = props
  return (
    <>
      <select
        className="options"
        aria-label={title}
        value={options.indexOf(value)}
        onChange={({ target }) => onChanged(options[Number(target.value)]!)}
      >
        <option value={-1} hidden>
          {optionLabel(value)}
        </option>
        {options.map((option, index) => (
          <option key={index} value={index}>
            {optionLabel(option)}
          </option>
        ))}
      </select>
      <GlyphIcon glyph={AppGlyphs.upDown} size={18} />
    </>
  )
}
