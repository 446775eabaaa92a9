/*
 * A native input keeps focus and state, with `value` deciding what it shows, while the SVG tick
 * beside it is only drawn and hidden from screen readers.
 */
import type { ComponentProps } from 'react'
import { toggleWithEnter } from './toggle-with-enter.ts'
import './checkbox.css'

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: boolean
  onChange: (value: boolean) => void
}

/** A checkbox. Its accessible name comes from a label around it. */
export function Checkbox({ value, onChange, ...props }: CheckboxProps) {
  // The caller's props come last, so an `onKeyDown` among them replaces the handling of Enter.
  return (
    <span className="checkbox">
      <input
        type="checkbox"
        checked={value}
        onChange={({ target }) => onChange(target.checked)}
        onKeyDown={toggleWithEnter}
        {...props}
      />
      <svg viewBox="0 0 18 18" aria-hidden="true">
        <path d="M4 9.4 7.6 13 14 5.4" pathLength="1" />
      </svg>
    </span>
  )
}
