import { type ComponentProps, type FormEvent, useId } from 'react'
import { type InputDecoration, InputDecorator } from './input-decorator.tsx'
import './text-field.css'

type InputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'className'>

export interface TextFieldProps extends InputDecoration, InputProps {
  value: string
  onChange: (text: string) => void
  /**
   * Returns the text without the characters that aren't allowed. `inserted` is what has just been typed or pasted.
   * Full-width letters, digits and signs, as Chinese and Japanese keyboards type them, are passed as plain ones.
   */
  filter?: (text: string, inserted: string) => string
  /** A multi-line field grows with its text from `minLines` to `maxLines`. */
  minLines?: number
  maxLines?: number
}

/**
 * A native text field in the look of the kit. Its accessible name is its `label`, or comes from a label around it or
 * from `aria-label`. Without a `label` it may have a `placeholder`.
 */
export function TextField(props: TextFieldProps) {
  const { label, errorText, prefixText, suffixText, prefixIcon, suffixIcon, ...others } = props
  const { value, onChange, filter, minLines = 1, maxLines = 1, ...input } = others
  const errorId = useId()
  const Field = (maxLines > 1 ? 'textarea' : 'input') as 'input'
  const lines = maxLines > 1 && {
    rows: minLines,
    style: { '--min-lines': minLines, '--max-lines': maxLines },
  }
  const keptOf = (text: string, { isComposing, data }: InputEvent) =>
    filter && !isComposing ? filter(toHalfWidth(text), toHalfWidth(data ?? '')) : text
  const take = ({ currentTarget: field, nativeEvent }: FormEvent<HTMLInputElement>) =>
    onChange(keptOf(field.value, nativeEvent as InputEvent))
  /** Applies the filter before React hears of the text: React sets the `value`, which clears the undo history. */
  const applyFilter = (event: FormEvent<HTMLInputElement>) => {
    const { currentTarget: field } = event
    const input = event.nativeEvent as InputEvent
    const kept = keptOf(field.value, input)
    // Autofill also reaches fields without the focus, which take no editing commands.
    if (kept === field.value || document.activeElement !== field) return
    event.stopPropagation()
    const caret = keptOf(field.value.slice(0, field.selectionEnd ?? undefined), input).length
    // The edit menu pastes by `execCommand`, during which the browser runs no other command.
    queueMicrotask(() => {
      replaceText(field, kept, caret, input.inputType)
      if (field.value === value) onChange(value)
    })
  }
  return (
    <InputDecorator
      {...{ label, errorText, errorId, prefixText, suffixText, prefixIcon, suffixIcon }}
    >
      <Field
        placeholder=" "
        aria-label={label}
        {...input}
        {...(input.type === 'email' && addressField)}
        {...lines}
        className="text-field"
        value={value}
        onInputCapture={applyFilter}
        onCompositionEndCapture={applyFilter}
        onChange={take}
        onCompositionEnd={take}
        aria-invalid={!!errorText || input['aria-invalid']}
        aria-describedby={
          [errorText && errorId, input['aria-describedby']].filter(Boolean).join(' ') || undefined
        }
      />
    </InputDecorator>
  )
}

/** Replaces `type="email"`, which reports no caret position: remote controls and the text menu need one. */
const addressField = {
  type: 'text',
  inputMode: 'email',
  autoCapitalize: 'none',
  spellCheck: false,
} as const

function toHalfWidth(text: string): string {
  return text.replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
}

/**
 * Replaces the text of the focused field by a command, as setting its `value` would clear the undo history. Undo and redo
 * skip each text that the filter would change.
 */
function replaceText(field: HTMLInputElement, text: string, caret: number, inputType: string) {
  if (inputType === 'historyUndo' && document.execCommand('undo')) return
  if (inputType === 'historyRedo' && document.execCommand('redo')) return
  field.select()
  document.execCommand('insertText', false, text)
  // Some types of field, such as "number", report no caret position.
  if (field.selectionEnd !== null) field.setSelectionRange(caret, caret)
}
