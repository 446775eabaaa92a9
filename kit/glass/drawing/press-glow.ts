import { AnimatedNumber } from '../../motion/animated-number.ts'
import { cubicCurve } from '../../motion/curve.ts'
import { CurveSimulation } from '../../motion/curve-simulation.ts'
import type { LiquidGlassPane } from './pane.ts'

const easeOut = cubicCurve(0, 0, 0.58, 1)

/** Lights a pane where a pointer presses a control. Let go, the light spreads as it fades. */
export function glowWhilePressed(pane: LiquidGlassPane, control: HTMLElement): () => void {
  const press = new AnimatedNumber()
  let place = { x: 0, y: 0 }
  let height = 0
  const show = () => {
    const spread = press.end === 0 ? 1 + 3 * (1 - press.value) : 1
    const radius = (height / Math.SQRT2) * spread
    pane.paint({ glow: { ...place, radius, intensity: 0.16 * press.value } })
  }
  const moveTo = ({ clientX, clientY }: PointerEvent) => {
    const box = control.getBoundingClientRect()
    height = control.offsetHeight
    place = {
      x: ((clientX - box.left) / box.width) * control.offsetWidth,
      y: ((clientY - box.top) / box.height) * height,
    }
    show()
  }
  const fadeTo = (end: number, seconds: number) =>
    press.play(new CurveSimulation(easeOut, press.value, end, seconds))

  const listening = new AbortController()
  const begin = (down: PointerEvent) => {
    if (!down.isPrimary || down.button !== 0 || control.matches(':disabled')) return
    fadeTo(1, 0.12)
    moveTo(down)
    const pressing = new AbortController()
    const signal = AbortSignal.any([pressing.signal, listening.signal])
    const end = () => {
      pressing.abort()
      fadeTo(0, 0.36)
    }
    addEventListener('pointermove', moveTo, { signal })
    addEventListener('pointerup', end, { signal })
    addEventListener('pointercancel', end, { signal })
  }
  control.addEventListener('pointerdown', begin, listening)
  press.follow(show)
  return () => {
    listening.abort()
    press.jumpTo(0)
  }
}
