import { type ChangeEvent, type ComponentProps, type PointerEvent, useEffect, useRef } from 'react'
import { followPress, isPrimaryPress } from '../gestures/follow-press.ts'
import { useLiquidGlass } from '../glass/scope.tsx'
import { clamp } from '../motion/clamp.ts'
import { motionDuration } from '../motion/reduced-motion.ts'
import { SwitchLens } from './switch-lens.tsx'
import { toggleWithEnter } from './toggle-with-enter.ts'
import './switch.css'

interface SwitchProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: boolean
  onChange: (value: boolean) => void
}

/** A switch, used by a tap or by dragging its thumb. Its accessible name comes from a label around it. */
export function Switch({ value, onChange, ...props }: SwitchProps) {
  const { endsDrag, onPointerDown } = useDrag()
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
        onPointerDown={onPointerDown}
        onKeyDown={toggleWithEnter}
        {...props}
      />
      {useLiquidGlass() && <SwitchLens input={input} />}
    </>
  )
}

/** Keeps the thumb enlarged while it moves to the other side. */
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

/** How many pixels the thumb moves between off and on. */
const travel = 20

function useDrag() {
  const isDragged = useRef(false)
  const onPointerDown = ({
    currentTarget: input,
    nativeEvent: down,
  }: PointerEvent<HTMLInputElement>) => {
    if (!isPrimaryPress(down) || input.disabled) return
    let latestX = down.clientX
    let place = Number(input.checked)
    followPress(down, {
      onMove({ clientX }) {
        const distance = clientX - latestX
        if (!input.isConnected || (!isDragged.current && Math.abs(distance) < 4)) return
        latestX = clientX
        if (!isDragged.current) {
          isDragged.current = true
          return input.setPointerCapture(down.pointerId)
        }
        place = clamp(place + (input.matches(':dir(rtl)') ? -distance : distance) / travel)
        hold(input, place)
      },
      onEnd(lift) {
        if (!isDragged.current) return
        hold(input, null)
        if (lift && place >= 0.5 !== input.checked) input.click()
        // Only after the browser's own click at the end of a mouse's drag.
        setTimeout(() => {
          isDragged.current = false
        })
      },
    })
  }
  return {
    onPointerDown,
    /** Whether it is the browser's click after a drag. The drag sets the value by a `click()`, whose `detail` is 0. */
    endsDrag: ({ detail }: UIEvent) => detail > 0 && isDragged.current,
  }
}

/** Keeps the thumb at a position from 0 to 1, or with null lets the style sheet move it again. */
function hold({ style }: HTMLInputElement, place: number | null) {
  const value = place === null ? null : `${place}`
  style.setProperty('--on', value)
  style.setProperty('--travel', value)
  style.setProperty('transition-property', place === null ? null : 'none')
}
