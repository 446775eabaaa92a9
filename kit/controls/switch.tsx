import { type ChangeEvent, type ComponentProps, type PointerEvent, useEffect, useRef } from 'react'
import { useLiquidGlass } from '../glass/scope.tsx'
import { motionDuration } from '../motion/reduced-motion.ts'
import { SwitchLens } from './switch-lens.tsx'
import './switch.css'

interface SwitchProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: boolean
  onChange: (value: boolean) => void
}

/** Turns something on and off, by a tap or by dragging its thumb. Its name comes from a label around it. */
export function Switch({ value, onChange, ...props }: SwitchProps) {
  const { endsDrag, ...drag } = useDrag()
  const change = ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    if (!endsDrag(nativeEvent as UIEvent)) onChange(target.checked)
  }
  const input = useLift(value)
  return (
    <>
      <input
        ref={input}
        type="checkbox"
        role="switch"
        className="switch"
        checked={value}
        onChange={change}
        {...drag}
        {...props}
      />
      {useLiquidGlass() && <SwitchLens input={input} />}
    </>
  )
}

/** The thumb stays large while it crosses. */
function useLift(value: boolean) {
  const input = useRef<HTMLInputElement>(null)
  const shown = useRef(value)
  useEffect(() => {
    if (shown.current === value) return
    shown.current = value
    const lifted = { '--lift': 1 }
    const keyframes = [
      { ...lifted, offset: 0.4 },
      { ...lifted, offset: 0.6 },
    ]
    input.current!.animate(keyframes, motionDuration(350))
  }, [value])
  return input
}

/** The pixels between both ends of the thumb's way. */
const travel = 20

function useDrag() {
  /** The place of the thumb, once it is dragged at all. */
  const place = useRef<number>(undefined)
  const latestX = useRef(0)

  const start = ({ clientX }: PointerEvent) => {
    latestX.current = clientX
  }
  const move = (event: PointerEvent<HTMLInputElement>) => {
    const { currentTarget: input, clientX, buttons, pointerId } = event
    const distance = clientX - latestX.current
    if (buttons === 0 || (place.current === undefined && Math.abs(distance) < 4)) return
    latestX.current = clientX
    if (place.current === undefined) {
      input.setPointerCapture(pointerId)
      place.current = Number(input.checked)
      return
    }
    const towardsOn = input.matches(':dir(rtl)') ? -distance : distance
    place.current = Math.min(Math.max(place.current + towardsOn / travel, 0), 1)
    hold(input, place.current)
  }
  const end = ({ currentTarget: input, type }: PointerEvent<HTMLInputElement>) => {
    if (place.current === undefined) return
    hold(input, null)
    if (type === 'pointerup' && place.current >= 0.5 !== input.checked) input.click()
    // After the click that a mouse makes of it.
    setTimeout(() => {
      place.current = undefined
    })
  }
  return {
    onPointerDown: start,
    onPointerMove: move,
    onPointerUp: end,
    onPointerCancel: end,
    /** Whether a click only ends a drag, which has decided already by a click of its own. That one has no detail. */
    endsDrag: ({ detail }: UIEvent) => detail > 0 && place.current !== undefined,
  }
}

/** Keeps the thumb at a place, or lets it go. */
function hold({ style }: HTMLInputElement, place: number | null) {
  const value = place === null ? null : `${place}`
  style.setProperty('--on', value)
  style.setProperty('--travel', value)
  style.setProperty('transition-property', place === null ? null : 'none')
}
