/*
 * Frames a short form and its rows. The confirmation button and the form's submit event both end
 * in `onSave`, while Enter in a field is first seen by `goOnByEnter`, which may move the focus
 * instead. An error text appears above the fields and doesn't block saving.
 */
import { type FormEvent, type KeyboardEvent, type ReactNode } from 'react'
import { TooltipLabel } from '../../../kit/controls/tooltip-label.tsx'
import { nextField } from '../../../kit/focus/next-field.ts'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { TextField, type TextFieldProps } from '../../../kit/input/text-field.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { ListItem } from '../rows/list-item.tsx'
import { useSecretField } from '../use-secret-field.tsx'
import { ErrorBanner } from './error-banner.tsx'
import { Scaffold } from './scaffold.tsx'
import './form-page.css'
import '../text.css'

interface FormPageProps {
  title: string
  /** Why the form can't be saved. */
  errorText?: string | null
  /**
   * Called even while `errorText` is set, and `noValidate` turns off the browser's own checks, so
   * the values may be invalid.
   */
  onSave: () => void
  children: ReactNode
}

/** A short form for a form sheet. */
export function FormPage({ title, errorText, onSave, children }: FormPageProps) {
  const texts = useAppLocalizations()
  const submit = (event: FormEvent) => {
    // Without this, the browser would send the form itself and load a new document.
    event.preventDefault()
    onSave()
  }
  return (
    <form
      className="form-page"
      noValidate
      autoComplete="off"
      onSubmit={submit}
      onKeyDown={goOnByEnter}
    >
      <Scaffold
        title={title}
        confirmation={{ glyph: Glyphs.check, tooltip: texts.save, onPressed: onSave }}
      >
        <div className="form">
          <ErrorBanner message={errorText} />
          <div className="fields">{children}</div>
        </div>
      </Scaffold>
      {/* Lets Enter save a form of several fields. */}
      <button type="submit" hidden />
    </form>
  )
}

/** Focuses the next field on Enter, if the field's `enterKeyHint` is "next". */
function goOnByEnter(event: KeyboardEvent<HTMLFormElement>) {
  // Key events bubble up from the fields, so the target is the focused field and not the form.
  const field = event.target as HTMLInputElement
  // While an input method is composing, Enter confirms the composed text and must not leave the
  // field.
  if (event.key !== 'Enter' || field.enterKeyHint !== 'next' || event.nativeEvent.isComposing)
    return
  // Keeps Enter from submitting the form. That also holds if there is no next field: Enter then
  // does nothing.
  event.preventDefault()
  nextField(field)?.focus()
}

/**
 * A row can only be marked as invalid. The reason is shown once for the whole form, by the
 * `errorText` of `FormPage`.
 */
interface FormRowProps extends Omit<TextFieldProps, 'errorText'> {
  title: string
  /** Whether the field's value is invalid. */
  hasError?: boolean
}

export function FormRow({ title, hasError, ...field }: FormRowProps) {
  return (
    <ListItem
      title={<TooltipLabel label={title} />}
      error={hasError}
      control={<TextField aria-label={title} aria-invalid={hasError} {...field} />}
    />
  )
}

/**
 * The order of the spreads matters: the hook's props override the two defaults, and the caller's
 * props override both.
 */
export function SecretFormRow(props: FormRowProps) {
  return <FormRow autoComplete="new-password" spellCheck={false} {...useSecretField()} {...props} />
}
