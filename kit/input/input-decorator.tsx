import type { MouseEvent, ReactNode } from 'react'
import { announced } from '../status/live-region.tsx'
import './input-decorator.css'

/** What stands around the text of a field. */
export interface InputDecoration {
  /** The name of the field. It stands in the place of the text, and moves above that to make way. */
  label?: string
  /** The error message below the field. */
  errorText?: string
  /** Part of the value, but not to be edited, such as a currency. */
  prefixText?: string
  suffixText?: string
  prefixIcon?: ReactNode
  /** An icon or a button at the end of the field. */
  suffixIcon?: ReactNode
}

interface InputDecoratorProps extends InputDecoration {
  errorId: string
  children: ReactNode
}

export function InputDecorator({ errorText, errorId, children, ...around }: InputDecoratorProps) {
  const { label, prefixText, suffixText, prefixIcon, suffixIcon } = around
  return (
    <div className="input-decorator">
      <div className="frame" onMouseDown={focusField}>
        {prefixIcon && <span className="icon">{prefixIcon}</span>}
        <span className="content">
          {label && (
            <span className="field-label" aria-hidden="true">
              {label}
            </span>
          )}
          {prefixText && <span className="affix">{prefixText}</span>}
          {children}
          {suffixText && <span className="affix">{suffixText}</span>}
        </span>
        {suffixIcon && <span className="icon">{suffixIcon}</span>}
      </div>
      {errorText && (
        <p id={errorId} className="error" ref={announced}>
          {errorText}
        </p>
      )}
    </div>
  )
}

/** A press beside the text focuses the field, and one on a button in it leaves the focus where it is. */
function focusField(event: MouseEvent) {
  const pressed = event.target as Element
  if (pressed.closest('.text-field')) return
  event.preventDefault()
  if (!pressed.closest('button')) {
    event.currentTarget.querySelector<HTMLElement>('.text-field')!.focus()
  }
}

/** Shows the text fields inside as filled areas. */
export function FilledInputTheme({ children }: { children: ReactNode }) {
  return <div className="filled-input-theme">{children}</div>
}
