/*
 * Draws a row of buttons as one elastic surface and slides a single highlight under the one the
 * mouse is over. When the group mounts, `follow` attaches the press effect and the pointer
 * listeners, and its cleanup stops both. Pointer events set the targets of three animated numbers,
 * which write the mark's position, width and opacity straight to its style, without rendering
 * React again.
 */
import type { ReactNode, RefCallback } from 'react'
import { stopAll } from '../common/stop-all.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { type Spring, springOf } from '../motion/spring.ts'
import { ButtonGlass, GlassButtons } from './button-glass.tsx'
import { ButtonRef, makeElastic } from './press/elastic-press.ts'
import { type TonalButtonSize, TonalButtonTheme } from './tonal-button.tsx'
import { isDisabled } from './use-disabling.ts'

interface TonalButtonGroupProps {
  size: TonalButtonSize
  children: ReactNode
}

/** Buttons that share one surface, on which a highlight follows the mouse. */
export function TonalButtonGroup({ size, children }: TonalButtonGroupProps) {
  // The theme hands its buttons an elastic press and, in a bar, glass panes. The inner providers
  // take both back, since here the group as a whole has them.
  return (
    <TonalButtonTheme size={size}>
      <div ref={follow} className="tonal-button-group">
        <ButtonGlass />
        <span className="hover-mark" />
        <ButtonRef value={undefined}>
          <GlassButtons value={false}>{children}</GlassButtons>
        </ButtonRef>
      </div>
    </TonalButtonTheme>
  )
}

/**
 * Kept outside the component so that its identity is stable and rendering again doesn't restart
 * it. As it returns a cleanup, React never calls it with null.
 */
const follow: RefCallback<HTMLElement> = (group) =>
  stopAll(makeElastic(group!, { hovers: false }), markHovered(group!))

/**
 * Critical damping would be 2 × √2350 ≈ 96.95, so this is about 0.95 of it: the mark overshoots
 * very slightly.
 */
const slide: Spring = { mass: 1, stiffness: 2350, damping: 92.106 }
const fade = springOf(380)

function markHovered(group: HTMLElement): () => void {
  const mark = group.querySelector<HTMLElement>('.hover-mark')!
  const left = new AnimatedNumber()
  const width = new AnimatedNumber()
  const visibility = new AnimatedNumber()
  const stopMoving = stopAll(
    followWithStyles(mark, left, (x) => ({ translate: `${x}px` })),
    followWithStyles(mark, width, (pixels) => ({ width: `${pixels}px` })),
    followWithStyles(mark, visibility, (opacity) => ({ opacity: `${opacity}` })),
  )

  const moveTo = (button: HTMLElement) => {
    // A hidden mark jumps to its button and fades in there, instead of sliding over from where it
    // was last seen.
    const isHidden = visibility.value < 0.01
    const move = (edge: AnimatedNumber, end: number) =>
      isHidden ? edge.jumpTo(end) : edge.springTo(end, slide)
    // A button 100 wide at 48 gets a mark 96 wide at 50. Offsets ignore transforms, so a stretched
    // surface doesn't distort them.
    move(left, button.offsetLeft + 2)
    move(width, button.offsetWidth - 4)
    visibility.springTo(1, fade)
  }
  // Checks the target rather than the current value, so a fade-out under way isn't started again.
  const hide = () => visibility.end !== 0 && visibility.springTo(0, fade)
  // Passed whole as the listeners' options, of which `addEventListener` reads the `signal`.
  const listening = new AbortController()
  const takePointer = ({ target, pointerType }: PointerEvent) => {
    const button = (target as Element).closest<HTMLElement>('.button')
    if (button && !isDisabled(button) && pointerType !== 'touch') moveTo(button)
    else hide()
  }
  // Unlike `pointerenter`, this event bubbles, so one listener serves all the buttons, also ones
  // added later.
  group.addEventListener('pointerover', takePointer, listening)
  group.addEventListener('pointerleave', hide, listening)
  return stopAll(() => listening.abort(), stopMoving)
}
