import { clamp } from '../motion/clamp.ts'
import './linear-progress-indicator.css'

interface LinearProgressProps {
  /** The accessible name. */
  label: string
  /** From 0 to 1. Above 1 the bar is full, but screen readers get the percentage. */
  value: number
  /** In pixels. */
  height: number
  /** The colour of the filled part; by default the primary colour. */
  color?: string
}

/** How much of something is done or used up. */
export function LinearProgressIndicator({ label, value, height, color }: LinearProgressProps) {
  const percent = Math.round(value * 100)
  const filled = clamp(value)
  return (
    <div
      className="linear-progress"
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(filled * 100)}
      aria-valuetext={`${percent}%`}
      style={{ height, '--filled': filled, '--bar-color': color }}
    />
  )
}
