import { type ComponentProps, type ReactNode, use } from 'react'
import { ButtonGlass } from './button-glass.tsx'
import { ButtonRef } from './press/elastic-press.ts'
import { Tooltip } from './tooltip.tsx'
import { useDisabling } from './use-disabling.ts'
import './button.css'
import './press/press.css'

interface IconButtonProps extends ComponentProps<'button'> {
  /** What the button does: its tooltip and its accessible name. */
  tooltip?: string
  /** For a toggle button: whether it is on. */
  isSelected?: boolean
}

export function IconButton({
  tooltip,
  isSelected,
  className = '',
  children,
  ...props
}: IconButtonProps) {
  const disabling = useDisabling(props)
  return (
    <Tooltip message={tooltip}>
      <button
        ref={use(ButtonRef)}
        type="button"
        className={`pressable button icon-button ${className}`}
        aria-label={tooltip}
        aria-pressed={isSelected}
        {...props}
        {...disabling}
      >
        <ButtonGlass tinted={isSelected} />
        {children}
      </button>
    </Tooltip>
  )
}

/** Makes the icon buttons inside small enough for a line of text. */
export function MinIconButtonTheme({ children }: { children: ReactNode }) {
  return <div className="min-icon-button-theme">{children}</div>
}
