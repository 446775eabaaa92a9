import { type ComponentProps, type MouseEvent, useRef } from 'react'
import { IconButton } from '../controls/icon-button.tsx'
import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import './search-field.css'
import './text-field.css'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string
  onChange: (text: string) => void
}

/** A field for a search term. Its background comes from its context. */
export function SearchField({ value, onChange, ...props }: SearchFieldProps) {
  const texts = useUiLocalizations()
  const input = useRef<HTMLInputElement>(null)
  const clear = ({ currentTarget: button }: MouseEvent) => {
    onChange('')
    // After a key press the focus would go with the button. A pointer leaves it where it is.
    if (button === document.activeElement) input.current!.focus()
  }
  return (
    <label className="search-field">
      <GlyphIcon glyph={Glyphs.search} size={20} />
      <input
        ref={input}
        type="search"
        enterKeyHint="search"
        className="text-field"
        placeholder={texts.search}
        aria-label={texts.search}
        maxLength={256}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        {...props}
      />
      {value && (
        <IconButton
          tooltip={texts.clearSearch}
          onMouseDown={(event) => event.preventDefault()}
          onClick={clear}
        >
          <GlyphIcon glyph={Glyphs.clear} fill={1} />
        </IconButton>
      )}
    </label>
  )
}
