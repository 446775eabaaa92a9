import { useId, useLayoutEffect, useRef } from 'react'
import { followSizes } from '../../kit/common/follow-sizes.ts'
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

/** Keeps the mark under the chosen label, wherever the words have put that. */
function useSelection(selected: number) {
  const selection = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const mark = selection.current
    if (!mark) return
    const labels = mark.parentElement!.querySelectorAll('label')
    return followSizes(labels, () => {
      const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = labels[selected]!
      // A page that is not shown has no sizes.
      if (offsetWidth === 0) return
      mark.style.cssText = `left:${offsetLeft}px;top:${offsetTop}px;width:${offsetWidth}px;height:${offsetHeight}px`
    })
  }, [selected])
  return selection
}
