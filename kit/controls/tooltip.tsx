import {
  type FocusEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { selectionClick } from '../gestures/selection-click.ts'
import { measureAtRest } from '../routes/measure-at-rest.ts'
import { FailureBoundary } from '../status/failure-boundary.tsx'
import './tooltip.css'

interface TooltipProps {
  /** Without one, no tooltip is shown. Screen readers don't get it: also give it as the name of the button. */
  message: string | undefined
  above?: boolean
  children: ReactNode
}

/** Shows a message beside its child on hover, on keyboard focus and on a long press. */
export function Tooltip({ message, above = false, children }: TooltipProps) {
  const [shown, setShown] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** A page may bring its button under a resting mouse, and isn't covered by a message that nobody has asked for. */
  const waitsForMove = useRef(false)
  useEffect(() => () => clearTimeout(timer.current), [])

  const turn = (on: boolean, delay = 0) => {
    clearTimeout(timer.current)
    timer.current = setTimeout(setShown, delay, on)
  }
  const press = ({ pointerType }: PointerEvent) => {
    setShown(false)
    waitsForMove.current = false
    clearTimeout(timer.current)
    if (pointerType !== 'touch') return
    timer.current = setTimeout(() => {
      if (message) selectionClick()
      setShown(true)
    }, 500)
  }
  return (
    <span
      className="tooltip-anchor"
      onPointerEnter={({ pointerType }: PointerEvent) => {
        waitsForMove.current = pointerType !== 'touch'
      }}
      onPointerMove={() => {
        if (waitsForMove.current) turn(true)
        waitsForMove.current = false
      }}
      onPointerLeave={({ pointerType }: PointerEvent) =>
        turn(false, pointerType === 'touch' ? 1500 : 100)
      }
      onPointerDown={press}
      onFocus={({ target }: FocusEvent) => target.matches(':focus-visible') && turn(true)}
      onBlur={() => turn(false)}
      onKeyDown={() => turn(false)}
      // The child may scroll away from its tooltip.
      onWheel={() => turn(false)}
    >
      {children}
      {shown && message && (
        <FailureBoundary>
          <Bubble message={message} above={above} />
        </FailureBoundary>
      )}
    </span>
  )
}

function Bubble({ message, above }: { message: string; above: boolean }) {
  const bubble = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const element = bubble.current!
    element.showPopover()
    const child = element.parentElement!.firstElementChild!
    // A remote control may focus the child while its page is still sliding in.
    const target = measureAtRest(() => child.getBoundingClientRect())
    const { left, top } = placeBeside(target, element.getBoundingClientRect(), above)
    element.style.left = `${left}px`
    element.style.top = `${top}px`
  }, [message, above])
  return (
    <span ref={bubble} popover="manual" className="tooltip" aria-hidden="true">
      {message}
    </span>
  )
}

const margin = 10

/** Places the tooltip on the wanted side unless only the other one has room, and always within the window. */
function placeBeside(target: DOMRect, bubble: DOMRect, above: boolean) {
  const distance = Math.max(24, target.height / 2 + 4)
  const middle = target.top + target.height / 2
  const topAbove = middle - distance - bubble.height
  const topBelow = middle + distance
  const lowest = innerHeight - margin - bubble.height
  const goesAbove = above
    ? topAbove >= margin || topBelow > lowest
    : topBelow > lowest && topAbove >= margin
  const left = target.left + (target.width - bubble.width) / 2
  return {
    left: Math.max(margin, Math.min(left, innerWidth - margin - bubble.width)),
    top: goesAbove ? Math.max(topAbove, margin) : topBelow,
  }
}
