import { clamp } from '../motion/clamp.ts'
import './linear-progress-indicator.css'

interface LinearProgressProps {
  /** For those who can't see it. */
  label: string
  /** From 0 to 1. What exceeds 1 fills no more, but is told. */
  value: number
  /** In pixels. */
  height: number
  /** Of what is filled; the accent without it. */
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
