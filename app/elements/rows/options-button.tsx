import type { Ref } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { PopupAnchor } from '../../../kit/popups/popup-anchor.tsx'
import { PopupValueText } from '../../../kit/popups/popup-value-text.tsx'
import { announce } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../app-glyphs.ts'
import './options-button.css'

export interface OptionsProps<Value> {
  title: string
  options: readonly Value[]
  /** The current value. It is shown even if it isn't one of the options. */
  value: Value
  optionLabel: (value: Value) => string
  onChanged: (value: Value) => void
}

/** A button that shows the current value, and opens a menu of all options. */
export function OptionsButton<Value>(props: OptionsProps<Value> & { ref: Ref<{ open(): void }> }) {
  const { title, options, value, optionLabel, onChanged, ref } = props
  const items = options.map((option) => ({
    label: optionLabel(option),
    checked: option === value,
    onTap: () => {
      onChanged(option)
      // The button, which has the focus again by now, was heard with its former value.
      announce(optionLabel(option))
    },
  }))
  return (
    <PopupAnchor ref={ref} items={items}>
      <TextButton
        className="options-button in-words"
        aria-label={`${title}: ${optionLabel(value)}`}
      >
        <PopupValueText text={optionLabel(value)} />
        <GlyphIcon glyph={AppGlyphs.upDown} />
      </TextButton>
    </PopupAnchor>
  )
}
