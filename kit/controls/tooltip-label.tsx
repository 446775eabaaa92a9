import { type PointerEvent, useState } from 'react'
import { Tooltip } from './tooltip.tsx'
import './tooltip-label.css'

/** Text of two lines at most. Where it is cut off, a tooltip shows all of it. */
export function TooltipLabel({ label }: { label: string }) {
  const [isCut, setIsCut] = useState(false)
  const measure = ({ currentTarget: text }: PointerEvent) =>
    setIsCut(text.scrollHeight > text.clientHeight)
  return (
    <Tooltip message={isCut ? label : undefined} above>
      <span className="tooltip-label" onPointerEnter={measure}>
        {label}
      </span>
    </Tooltip>
  )
}
