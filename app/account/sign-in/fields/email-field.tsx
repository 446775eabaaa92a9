import type { KeyboardEvent } from 'react'
import { useId, useState } from 'react'
import { Card } from '../../../../kit/controls/card.tsx'
import { GlyphIcon } from '../../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../../kit/glyphs/glyphs.ts'
import { AppGlyphs } from '../../../elements/app-glyphs.ts'
import { useProvider } from '../../../state/container/use-provider.ts'
import { isTelevisionProvider } from '../../../state/machine/facts.ts'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { type PlatformEmailSuggestion, platformEmailSuggestions } from './email-suggestions.ts'
import { PlatformAuthField } from './field.tsx'
import './email-field.css'

interface PlatformEmailFieldProps {
  value: string
  onChange: (text: string) => void
  /** The e-mail addresses used before, the latest first. */
  remembered?: readonly string[]
  /** Called in place of `onChange` when a suggestion is chosen. */
  onSelected?: (email: string) => void
  readOnly: boolean
}

/** The field for an e-mail address, which suggests those used before and the domains of common providers. */
export function PlatformEmailField(props: PlatformEmailFieldProps) {
  const { value, onChange, remembered = [], onSelected = onChange, readOnly } = props
  const texts = useAppLocalizations()
  const isTelevision = useProvider(isTelevisionProvider)
  const id = useId()
  /** The index of the highlighted suggestion; null while the list is closed. */
  const [highlighted, setHighlighted] = useState<number | null>(null)
  /** Whether the person has moved to a suggestion. Until then, a screen reader has to read the field. */
  const [hasMoved, setHasMoved] = useState(false)
  const suggestions = readOnly ? [] : platformEmailSuggestions(value, remembered)
  const isOpen = highlighted !== null && highlighted < suggestions.length

  const open = () => {
    setHighlighted(0)
    setHasMoved(false)
  }
  const choose = ({ email }: PlatformEmailSuggestion) => {
    setHighlighted(null)
    onSelected(email)
  }
  const press = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) setHasMoved(true)
    if (isOpen && event.key === 'Enter') return choose(suggestions[highlighted]!)
    if (!isOpen && step) return setHighlighted(0)
    if (!isOpen || (!step && event.key !== 'Escape')) return
    // A remote control has no Tab: its arrows lead on from the ends of the list.
    if (isTelevision && step && !suggestions[highlighted + step]) return
    event.preventDefault()
    const next = step && (highlighted + step + suggestions.length) % suggestions.length
    setHighlighted(next ?? null)
    document.getElementById(`${id}-${next}`)?.scrollIntoView({ block: 'nearest' })
  }
  return (
    <div className="email-field">
      <PlatformAuthField
        name="email"
        label={texts.platformEmail}
        glyph={AppGlyphs.mail}
        action="next"
        inputMode="email"
        autoComplete="username"
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        aria-activedescendant={isOpen && hasMoved ? `${id}-${highlighted}` : undefined}
        readOnly={readOnly}
        value={value}
        onChange={(text) => {
          // A password manager may fill in this field while it doesn't have the focus.
          if (document.activeElement?.matches('.email-field input')) open()
          onChange(text)
        }}
        onFocus={open}
        onBlur={() => setHighlighted(null)}
        onKeyDown={press}
      />
      {isOpen && (
        <Card
          passive
          id={id}
          className="suggestions surface"
          role="listbox"
          tabIndex={-1}
          // Keeps the focus in the field.
          onMouseDown={(event) => event.preventDefault()}
        >
          {suggestions.map((suggestion, index) => (
            <button
              key={suggestion.email}
              id={`${id}-${index}`}
              type="button"
              role="option"
              tabIndex={-1}
              className={`pressable ink ${suggestion.label ? 'domain' : 'address'}`}
              aria-label={suggestion.email}
              aria-selected={index === highlighted}
              onClick={() => choose(suggestion)}
            >
              {!suggestion.label && <GlyphIcon glyph={AppGlyphs.mail} size={18} />}
              <span>{suggestion.label ?? suggestion.email}</span>
              {index === highlighted && (
                <GlyphIcon glyph={Glyphs.check} size={suggestion.label ? 12 : 16} />
              )}
            </button>
          ))}
        </Card>
      )}
    </div>
  )
}
