/*
 * Pointer presses and starting transitions on the input mount the lens; a frame loop then copies
 * the thumb's computed box to it and repaints the glass, until the thumb is down again. At rest
 * there is neither a glass pane nor a loop.
 */
import { type RefObject, useEffect, useRef, useState } from 'react'
import type { LiquidGlassPane } from '../glass/drawing/pane.ts'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { onEachFrame } from '../motion/frame-loop.ts'
import { useTheme } from '../theme/theme.tsx'

/** The glass that the thumb of the switch before it turns into while it is lifted. The style sheet moves the thumb. */
export function SwitchLens({ input }: { input: RefObject<HTMLInputElement | null> }) {
  const { styles } = useLiquidGlass()!
  const { colorScheme } = useTheme()
  const [isLifted, setIsLifted] = useState(false)
  const lens = useRef<HTMLSpanElement>(null)
  const pane = useRef<LiquidGlassPane>(null)
  useEffect(() => {
    const listening = new AbortController()
    // A transition also runs when the switch changes without a pointer, such as by keyboard.
    for (const type of ['pointerdown', 'transitionrun']) {
      input.current!.addEventListener(type, () => setIsLifted(true), listening)
    }
    return () => listening.abort()
  }, [input])
  useEffect(() => {
    if (!isLifted) return
    const track = input.current!
    // Returns the loop's stop function, so the loop ends when the lens is dropped or unmounted.
    return onEachFrame(() => {
      const thumb = getComputedStyle(track, '::before')
      const lift = Number(thumb.getPropertyValue('--lift'))
      // The thumb's offsets count from the input, so the input's own offset is added.
      Object.assign(lens.current?.style ?? {}, {
        left: `calc(${track.offsetLeft}px + ${thumb.left})`,
        top: `calc(${track.offsetTop}px + ${thumb.top})`,
        width: thumb.width,
        height: thumb.height,
      })
      const shadow = `0 2px 6px rgb(from var(--shadow) r g b / ${0.2 * lift})`
      pane.current?.paint({ style: styles.scale(styles.lens(colorScheme), lift), shadow })
      // The lift can still be 0 just after a press, so running animations keep the lens too.
      if (lift === 0 && track.getAnimations().length === 0) setIsLifted(false)
    })
  }, [input, isLifted, styles, colorScheme])
  if (!isLifted) return null
  return (
    <span ref={lens} className="switch-lens">
      <LiquidGlass ref={pane} style="lens" />
    </span>
  )
}
