import { type CSSProperties, useId } from 'react'
import './segmented-control.css'
import './text.css'

interface SimpleSegmentedControlProps<Value extends string> {
  /** What is chosen here, for those who can't see it. */
  label: string
  items: readonly (readonly [value: Value, label: string])[]
  /** May be none of the items. */
  value: string
  compact?: boolean
  onChange: (value: Value) => void
}

/** One of a few choices, all of them in sight. */
export function SimpleSegmentedControl<Value extends string>(
  props: SimpleSegmentedControlProps<Value>,
) {
  const { label, items, value, compact = false, onChange } = props
  const name = useId()
  const selected = items.findIndex(([item]) => item === value)
  const style = { '--count': items.length, '--selected': selected } as CSSProperties
  return (
    <div
      className="simple-segmented-control"
      role="radiogroup"
      aria-label={label}
      data-compact={compact}
      style={style}
    >
      {selected >= 0 && <span className="selection" />}
      {items.map(([item, text]) => (
        <label key={item}>
          <input
            type="radio"
            name={name}
            checked={item === value}
            onChange={() => onChange(item)}
          />
          <span>{text}</span>
        </label>
      ))}
    </div>
  )
}
