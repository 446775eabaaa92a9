/*
 * Switches the fill of a `GlyphIcon` between 0 and 1, while an effect plays the pop on the span
 * around it.
 */
import { useEffect, useRef } from 'react'
import { cssEasing } from '../motion/css-easing.ts'
import { motionDuration } from '../motion/reduced-motion.ts'
import type { Glyph } from './glyph.ts'
import { GlyphIcon } from './glyph-icon.tsx'
import './animated-glyph.css'

/** A glyph that fills while it is selected, with a short pop when it becomes so. */
export function AnimatedGlyph({ glyph, selected }: { glyph: Glyph; selected: boolean }) {
  const element = useRef<HTMLSpanElement>(null)
  const pop = useRef<Animation>(undefined)
  // Starts as the first value, so that a glyph mounted as selected doesn't pop.
  const wasSelected = useRef(selected)

  useEffect(() => {
    if (selected && !wasSelected.current && pop.current?.playState !== 'running') {
      pop.current = element.current?.animate(
        { scale: [1, 1.1] },
        { duration: motionDuration(350), easing: upAndBack },
      )
    }
    wasSelected.current = selected
  }, [selected])

  return (
    <span ref={element} className="animated-glyph">
      <GlyphIcon glyph={glyph} fill={selected ? 1 : 0} />
    </span>
  )
}

/**
 * Rises from 0 to 1 and falls back to 0, so two keyframes are enough: the scale is 1.1 halfway and
 * 1 again at the end.
 */
const upAndBack = cssEasing((progress) => Math.sin(Math.PI * progress))
