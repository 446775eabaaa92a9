import { type ComponentProps, type FormEvent, useId } from 'react'
import { type InputDecoration, InputDecorator } from './input-decorator.tsx'
import './text-field.css'

type InputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'className'>

export interface TextFieldProps extends InputDecoration, InputProps {
  value: string
  onChange: (text: string) => void
  /** Leaves of a text what may be written here. It is also told what has just been typed or pasted into it. */
  filter?: (text: string, inserted: string) => string
  /** A field of several lines grows from the one number to the other. */
  minLines?: number
  maxLines?: number
}

/**
 * A native text field in the look of the kit. Its name is its `label`, or comes from a label around it or from
 * `aria-label`. One without a `label` may have a hint, the `placeholder`.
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
  const take = ({ currentTarget: field, nativeEvent }: FormEvent<HTMLInputElement>) => {
    const { isComposing, data } = nativeEvent as InputEvent
    if (filter && !isComposing) keep(field, (text) => filter(text, data ?? ''))
    onChange(field.value)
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
        onChange={take}
        onCompositionEnd={take}
        aria-invalid={!!errorText || input['aria-invalid']}
        aria-describedby={errorText && errorId}
      />
    </InputDecorator>
  )
}

/** The browser's own field for an address tells of no caret, which remote controls and the text menu must know. */
const addressField = {
  type: 'text',
  inputMode: 'email',
  autoCapitalize: 'none',
  spellCheck: false,
} as const

/** Drops from a field what the filter drops. The caret stays where it is in what remains. */
function keep(field: HTMLInputElement, filter: (text: string) => string): void {
  const { value, selectionEnd } = field
  const kept = filter(value)
  if (kept === value) return
  field.value = kept
  // Some kinds of field, such as that of a number, tell of no caret.
  if (selectionEnd === null) return
  const caret = filter(value.slice(0, selectionEnd)).length
  field.setSelectionRange(caret, caret)
}
