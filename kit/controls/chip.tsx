import type { ComponentProps } from 'react'
import './chip.css'
import './press/press.css'

interface ChipProps extends ComponentProps<'button'> {
  selected?: boolean
}

/** One of several choices in a row, such as a filter. */
export function Chip({ selected = false, className = '', ...props }: ChipProps) {
  return (
    <button
      type="button"
      className={`pressable ink chip ${className}`}
      aria-pressed={selected}
      {...props}
    />
  )
}
