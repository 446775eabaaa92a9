import { useId, useLayoutEffect, useRef } from 'react'
import { followSizes } from '../../kit/common/follow-sizes.ts'
import './segmented-control.css'
import './text.css'

interface SimpleSegmentedControlProps<Value extends string> {
  /** The name of the choice for screen readers. */
  label: string
  items: readonly (readonly [value: Value, label: string])[]
  /** The selected value, which needn't be one of the items. */
  value: string
  compact?: boolean
  onChange: (value: Value) => void
}

/** Radio buttons in a row, for a choice of few options. */
export function SimpleSegmentedControl<Value extends string>(
  props: SimpleSegmentedControlProps<Value>,
) {
  const { label, items, value, compact = false, onChange } = props
  const name = useId()
  const selected = items.findIndex(([item]) => item === value)
  const selection = useSelection(selected)
  return (
    <div
      className="simple-segmented-control"
      role="radiogroup"
      aria-label={label}
      data-compact={compact}
    >
      {selected >= 0 && <span ref={selection} className="selection" />}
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

/** Positions the highlight behind the selected label, and follows changes of the labels' sizes. */
function useSelection(selected: number) {
  const selection = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const mark = selection.current
    if (!mark) return
    const labels = mark.parentElement!.querySelectorAll('label')
    return followSizes(labels, () => {
      const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = labels[selected]!
      // In a hidden page, all sizes are 0.
      if (offsetWidth === 0) return
      mark.style.cssText = `left:${offsetLeft}px;top:${offsetTop}px;width:${offsetWidth}px;height:${offsetHeight}px`
    })
  }, [selected])
  return selection
}
