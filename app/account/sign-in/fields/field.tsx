import type { KeyboardEvent } from 'react'
import { TextButton } from '../../../../kit/controls/button.tsx'
import { nextField } from '../../../../kit/focus/next-field.ts'
import type { Glyph } from '../../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../../kit/glyphs/glyph-icon.tsx'
import { FilledInputTheme } from '../../../../kit/input/input-decorator.tsx'
import { TextField, type TextFieldProps } from '../../../../kit/input/text-field.tsx'
import { runAfterFrame } from '../../../common/tasks/run-after-frame.ts'
import { useSecretField } from '../../../elements/use-secret-field.tsx'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { AccountGlyphs } from '../../glyphs.ts'
import './field.css'

export interface PlatformAuthFieldProps extends TextFieldProps {
  label: string
  glyph: Glyph
  /** What the Enter key does: it goes on to the next field, or sends the form. */
  action: 'next' | 'done'
  isPassword?: boolean
}

/** A text field of the forms to sign in, to register and to reset a password. */
export function PlatformAuthField(props: PlatformAuthFieldProps) {
  const { glyph, action, isPassword = false, onKeyDown, ...field } = props
  const secret = useSecretField()
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.nativeEvent.isComposing) return
    onKeyDown?.(event)
    if (event.key !== 'Enter') return
    event.preventDefault()
    // Submits the form even if its button is disabled, so that it can show what is missing.
    if (action === 'done') event.currentTarget.form?.requestSubmit()
    else nextField(event.currentTarget)?.focus()
  }

  return (
    <div className="auth-field">
      <FilledInputTheme>
        <TextField
          prefixIcon={<GlyphIcon glyph={glyph} size={18} />}
          enterKeyHint={action}
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          onKeyDown={press}
          {...field}
          {...(isPassword && secret)}
        />
      </FilledInputTheme>
    </div>
  )
}

interface CodeFieldProps extends Omit<PlatformAuthFieldProps, 'label' | 'glyph'> {
  canSend: boolean
  /** Seconds until another code can be asked for. */
  countdown?: number
  onSend: () => void
}

/** The field for the six-digit code from an e-mail, with the button that requests it. */
export function EmailCodeField({ canSend, countdown = 0, onSend, ...field }: CodeFieldProps) {
  const texts = useAppLocalizations()
  return (
    <PlatformAuthField
      name="code"
      label={texts.platformEmailCode}
      glyph={AccountGlyphs.key}
      inputMode="numeric"
      autoComplete="one-time-code"
      filter={(text) => text.replace(/\D/g, '').slice(0, 6)}
      suffixIcon={
        <TextButton disabled={!canSend || countdown > 0} onClick={onSend}>
          {countdown > 0 ? texts.secondsCount(countdown) : texts.platformSendCode}
        </TextButton>
      }
      {...field}
    />
  )
}

/** Focuses a field of the form after the next frame, when the page is no longer inert. */
export function focusField(form: HTMLFormElement | null, name: string): void {
  runAfterFrame(() => form?.querySelector<HTMLElement>(`[name="${name}"]`)?.focus())
}
