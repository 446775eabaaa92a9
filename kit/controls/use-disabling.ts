import { type ComponentProps, useState } from 'react'

type Props = ComponentProps<'button'> & { 'data-disabled'?: boolean }

/** A disabled button loses the focus. So a focused one only looks and acts disabled, until the focus moves on. */
export function useDisabling({ disabled, onFocus, onBlur }: Props): Props {
  const [hasFocus, setHasFocus] = useState(false)
  const following: Props = {
    onFocus(event) {
      setHasFocus(true)
      onFocus?.(event)
    },
    onBlur(event) {
      // A switch to another window also fires `blur`, but leaves the focus where it is.
      setHasFocus(document.activeElement === event.currentTarget)
      onBlur?.(event)
    },
  }
  if (!disabled || !hasFocus) return following
  return {
    ...following,
    disabled: false,
    'aria-disabled': true,
    'data-disabled': true,
    onClick: (event) => event.preventDefault(),
  }
}

/** Whether a control is disabled, or only acts so. */
export function isDisabled(control: Element): boolean {
  return control.matches(':disabled, [aria-disabled=true]')
}
