/*
 * Turns presses on a control into a glow painted on its pane. One animated number holds the
 * strength of the press, and the latest position and height are kept beside it, so that moves and
 * the animation redraw through the same `show`.
 */
import { isDisabled } from '../../controls/use-disabling.ts'
import { followPress, isPrimaryPress } from '../../gestures/follow-press.ts'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { curves } from '../../motion/curve.ts'
import { CurveSimulation } from '../../motion/curve-simulation.ts'
import type { LiquidGlassGlow, LiquidGlassPane } from './pane.ts'

/** Lights a pane where a pointer presses a control. After the release, the light spreads as it fades. */
export function glowWhilePressed(pane: LiquidGlassPane, control: HTMLElement): () => void {
  const press = new AnimatedNumber()
  let [x, y, height] = [0, 0, 0]
  const show = () => {
    // Stays 1 during a press, then grows as the value falls: at 0.5, the light is 2.5 times as
    // large.
    const spread = press.end === 0 ? 1 + 3 * (1 - press.value) : 1
    pane.paint({ glow: pressGlow(x, y, height * spread, press.value) })
  }
  const onMove = ({ clientX, clientY }: PointerEvent) => {
    const box = control.getBoundingClientRect()
    height = control.offsetHeight
    // Undoes a scaling of the control: 55 pixels into a box scaled from 100 to 110 wide become 50.
    x = ((clientX - box.left) / box.width) * control.offsetWidth
    y = ((clientY - box.top) / box.height) * height
    show()
  }
  // Starts from the current value, so a quick tap fades without a jump.
  const fadeTo = (end: number, duration: number) =>
    press.play(new CurveSimulation(curves.easeOut, duration, press.value, end))

  let stopFollowing: (() => void) | undefined
  const begin = (down: PointerEvent) => {
    if (!isPrimaryPress(down) || isDisabled(control)) return
    fadeTo(1, 120)
    onMove(down)
    stopFollowing = followPress(down, { onMove, onEnd: () => fadeTo(0, 360) })
  }
  control.addEventListener('pointerdown', begin)
  press.follow(show)
  return () => {
    control.removeEventListener('pointerdown', begin)
    stopFollowing?.()
    press.jumpTo(0)
  }
}

/** The light of a press, from 0 to 1, on something of this height. */
export function pressGlow(x: number, y: number, height: number, press: number): LiquidGlassGlow {
  // At full press the centre has an alpha of 0.32, as the pane doubles the intensity there.
  return { x, y, radius: height / Math.SQRT2, intensity: 0.16 * press }
}
