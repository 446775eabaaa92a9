/*
 * Draws a labelled slider that keeps no value itself: the parent must store what `onChange`
 * reports and pass it back as `value`.
 */
import './range.css'

interface RangeProps {
  label: string
  min?: number
  max: number
  step?: number
  value: number
  onChange: (value: number) => void
}

export function Range({ label, min = 0, max, step = 1, value, onChange }: RangeProps) {
  return (
    <label className="range">
      {label}
      <input
        type="range"
        min={min}
        max={max}
        step={step}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
    </label>
  )
}
