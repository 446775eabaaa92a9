/*
 * Builds the text, filled and outlined buttons from one base that differs only by a class name,
 * plus a glass pane for the filled look. The base takes its ref from context and merges the
 * caller's props with those from `useDisabling`.
 */
import { type ComponentProps, type ReactNode, use } from 'react'
import { ButtonGlass } from './button-glass.tsx'
import { ButtonRef } from './press/elastic-press.ts'
import { useDisabling } from './use-disabling.ts'
import './button.css'
import './press/press.css'

export interface ButtonProps extends ComponentProps<'button'> {
  /** Shown before the label. */
  icon?: ReactNode
}

export function TextButton(props: ButtonProps) {
  return <LabelButton look="text-button" {...props} />
}

/** For the primary action of a page. */
export function FilledButton(props: ButtonProps) {
  return <LabelButton look="filled-button" {...props} />
}

export function OutlinedButton(props: ButtonProps) {
  return <LabelButton look="outlined-button" {...props} />
}

interface LabelButtonProps extends ButtonProps {
  look: string
}

/** The base of all buttons with a label. */
export function LabelButton({ look, icon, className = '', children, ...props }: LabelButtonProps) {
  // Spread after the caller's props, so these win wherever both set an attribute. The ref and
  // `type` come before them and can be overridden, while `className` is taken out and appended.
  const disabling = useDisabling(props)
  const withIcon = icon ? 'with-icon' : ''
  return (
    <button
      ref={use(ButtonRef)}
      type="button"
      className={`pressable button ${look} ${withIcon} ${className}`}
      {...props}
      {...disabling}
    >
      {look === 'filled-button' && <ButtonGlass tinted={!props.disabled} />}
      {icon}
      <span>{children}</span>
    </button>
  )
}
