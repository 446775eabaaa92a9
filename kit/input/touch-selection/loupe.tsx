/*
 * Shows a magnifier at one end of a selection and animates it with two numbers: how far it has
 * grown, and where its middle stands across the window. `show` follows both and writes the styles
 * straight to the elements, so that a step of the animation needs no render. Renders only set new
 * goals for the numbers and repaint the picture.
 */
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { stopAll } from '../../common/stop-all.ts'
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { clamp } from '../../motion/clamp.ts'
import { curves } from '../../motion/curve.ts'
import { CurveSimulation } from '../../motion/curve-simulation.ts'
import { lerp } from '../../motion/lerp.ts'
import type { SelectionEnd } from './ends.ts'
import { magnification, paintMagnified } from './magnified.ts'

interface TextLoupeProps {
  text: HTMLElement
  /** The magnified end of the selection, and its place. */
  end: SelectionEnd
  caret: DOMRect
  /** The x coordinate of the finger. */
  x: number
  isHeld: boolean
  onGone: () => void
}

/** A magnifier that grows out of a caret, follows the finger over it, and shrinks back when the finger is lifted. */
export function TextLoupe({ text, end, caret, x, isHeld, onGone }: TextLoupeProps) {
  const loupe = useRef<HTMLDivElement>(null)
  const picture = useRef<HTMLCanvasElement>(null)
  // Half of the full width of 115 is 57.5, so this leaves 8 pixels to either side of the window.
  // In a window narrower than 131 the upper limit would fall below the lower one; `Math.max` then
  // makes both 65.5.
  const target = clamp(x, 65.5, Math.max(65.5, innerWidth - 65.5))
  const [growth] = useState(() => new AnimatedNumber())
  const [place] = useState(() => new AnimatedNumber(target))

  const show = useEffectEvent(() => {
    // The spring may pass 1. The size follows it up to 1.2, a width of 137.6, while the position
    // stops at 1.
    const grown = Math.min(growth.value, 1.2)
    const risen = Math.min(grown, 1)
    const middle = lerp(caret.x, place.value, risen)
    Object.assign(loupe.current!.style, {
      left: `${middle}px`,
      top: `${caret.y + caret.height / 2 - 75 * risen}px`,
      width: `${lerp(2, 115, grown)}px`,
      height: `${lerp(caret.height, 85, grown)}px`,
      opacity: Math.min(2 * grown, 1),
    })
    // The canvas is painted from the window's left edge. With the middle at 200, it moves 250 to
    // the left, where the magnified x of 200 lies.
    picture.current!.style.translate = `${-magnification * middle}px -50%`
    // The growth is 0 at the start too, so `isHeld` has to be checked, or the loupe would go
    // before it has grown.
    if (!isHeld && grown === 0) onGone()
  })
  useLayoutEffect(
    () => stopAll(...[growth, place].map((number) => number.follow(() => show()))),
    [growth, place],
  )
  useLayoutEffect(() => {
    // Shrinking starts from the value reached so far, and its length shrinks along: 115 instead of
    // 230 when half grown.
    const { value } = growth
    if (isHeld) growth.springTo(1, { mass: 1, stiffness: 70, damping: 10 })
    else growth.play(new CurveSimulation(curves.linear, 230 * value, value, 0))
  }, [growth, isHeld])
  useLayoutEffect(() => {
    place.springTo(target, { mass: 1, stiffness: 506, damping: 37.8 })
  }, [place, target])
  // Calls `show` itself, since a caret that moves changes the styles even while both numbers rest.
  useLayoutEffect(() => {
    paintMagnified(picture.current!, text, end)
    show()
  }, [text, end, caret.x, caret.y, x])

  return (
    <div ref={loupe} className="text-loupe" aria-hidden="true">
      <canvas ref={picture} />
    </div>
  )
}
