/*
 * Supplies the labelled text field of the agents' forms and the hook that closes a form's page
 * after success. A field links its label and hint to the input by a generated id, and handles
 * Enter by moving on to the field that follows it in the page. The hook waits for a flag from the
 * form's state, then shows a banner and closes the route.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useId } from 'react'
import { FilledInputTheme } from '../../../kit/input/input-decorator.tsx'
import { TextField, type TextFieldProps } from '../../../kit/input/text-field.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import './form.css'

interface AgentFieldProps extends TextFieldProps {
  label: string
  /** Shown below the field. */
  hint?: ReactNode
  /** Called for Enter in a single-line field. By default, Enter focuses the next field. */
  onDone?: () => void
}

export function AgentField({ label, hint, onDone, ...field }: AgentFieldProps) {
  const id = useId()
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method is composing, Enter accepts the suggested characters, so it mustn't
    // move the focus.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
    event.preventDefault()
    if (onDone) return onDone()
    // Looks just at the element directly after this field. If that contains no text field, as
    // after the last one, the focus stays where it is.
    const next = event.currentTarget.closest('.agent-field')?.nextElementSibling
    next?.querySelector<HTMLElement>('.text-field')?.focus()
  }
  // With maxLines set this is false, and spreading false adds no props, so Enter keeps making line
  // breaks. The caller's own props are spread later and win, for example an enterKeyHint of
  // "done".
  const oneLine =
    !field.maxLines &&
    ({
      enterKeyHint: onDone ? 'done' : 'next',
      autoCapitalize: 'none',
      autoCorrect: 'off',
      spellCheck: false,
      onKeyDown: press,
    } as const)
  return (
    <div className="agent-field">
      <label className="caption" htmlFor={id}>
        {label}
      </label>
      <FilledInputTheme>
        <TextField
          id={id}
          autoComplete="off"
          aria-describedby={hint ? `${id}-hint` : undefined}
          {...oneLine}
          {...field}
        />
      </FilledInputTheme>
      {hint && (
        <div id={`${id}-hint`} className="caption">
          {hint}
        </div>
      )}
    </div>
  )
}

/** Closes the page with a confirmation once its form has been accepted, unless the person has left already. */
export function useCloseWhen(isDone: boolean, confirmation: string): void {
  const { read } = useContainer()
  const { route } = useRoute()
  // An effect event sees the latest route and confirmation without being a dependency, so a
  // changed text can't run the effect again and show a second banner.
  const close = useEffectEvent(() => {
    if (route.isLeaving) return
    read(dialogsProvider).showBanner(confirmation, { level: 'success' })
    route.close(null)
  })
  useEffect(() => {
    if (isDone) close()
  }, [isDone])
}
