import { type ComponentProps, useState } from 'react'

type Props = ComponentProps<'button'> & { 'data-disabled'?: boolean }

/** A disabled button drops the focus. So one that has it only looks and acts disabled, until the focus moves on. */
export function useDisabling({ disabled, onFocus, onBlur }: Props): Props {
  const [hasFocus, setHasFocus] = useState(false)
  const following: Props = {
    onFocus(event) {
      setHasFocus(true)
      onFocus?.(event)
    },
    onBlur(event) {
      // It stays where it is when the person only turns to another window.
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

/** Whether a control does nothing just now, also if it only acts disabled. */
export function isDisabled(control: Element): boolean {
  return control.matches(':disabled, [aria-disabled=true]')
}
