/*
 * Plays a short animation when the mascot's state, expression or theme brightness changes. These
 * are joined into one string, which an effect compares with the last one it saw. On a change, the
 * state picks the movement of the pose from a table, while ripples and sparks move if they are on
 * the page. The caller must attach the returned ref to the element that contains these parts,
 * since they are found by their class names.
 */
import { useEffect, useRef } from 'react'
import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import { useTheme } from '../../../kit/theme/theme.tsx'
import type { PebboMascotExpression, PebboMascotState } from './expression.ts'

/** Returns the mascot's ref. Each change of its look plays a short animation, but not the first look. */
export function useEntry(state: PebboMascotState, expression: PebboMascotExpression) {
  const mascot = useRef<HTMLSpanElement>(null)
  const look = `${state} ${expression} ${useTheme().colorScheme.brightness}`
  const latest = useRef(look)
  useEffect(() => {
    if (latest.current === look) return
    // Stored before the checks below, so that a look without an animation, such as connecting,
    // still counts as the previous one.
    latest.current = look
    const entry = entries[state]
    if (!entry || prefersReducedMotion()) return
    const all = (selector: string) => Array.from(mascot.current!.querySelectorAll(selector))
    const easing = 'cubic-bezier(0.645, 0.045, 0.355, 1)'
    // The easing comes before the spread, so a keyframe could bring its own. It applies to each
    // stretch between two keyframes, not to the whole duration.
    const keyframes = entry.keyframes.map((keyframe) => ({ easing, ...keyframe }))
    const animations = [
      ...all('.pose').map((pose) => pose.animate(keyframes, entry.duration)),
      ...all('.ripple').map(spread),
      ...all('.falling > *').map(fall),
    ]
    // Runs before the next look's effect and on unmount, so two entries don't overlap on the same
    // element.
    return () => {
      for (const animation of animations) animation.cancel()
    }
  }, [look, state])
  return mascot
}

/** Grows a ripple ever more slowly, and fades it out evenly. */
const spread = (ripple: Element, index: number) =>
  ripple.animate(
    [
      { scale: 0.7, offset: 0, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' },
      { opacity: 0.55, offset: 0 },
      { scale: 1.9, opacity: 0 },
    ],
    { duration: 810, delay: index * 140 },
  )

/**
 * Each spark starts 37 ms after the one before but lasts 37 ms less, so they land together: the
 * third starts at 74 ms, lasts 386 ms and ends at 460 ms.
 */
const fall = (spark: Element, index: number) =>
  spark.animate(
    { opacity: [0.9, 0], scale: [1, 0.4], translate: ['0 0', '0 calc(0.42 * var(--radius))'] },
    { duration: 460 - index * 37, delay: index * 37 },
  )

interface Entry {
  readonly duration: number
  readonly keyframes: Keyframe[]
}

const settle: Entry = {
  duration: 460,
  keyframes: [
    { transform: 'translateY(2px) rotateX(5deg) scale(0.94)' },
    { transform: 'translateY(14px) rotateX(5deg) scale(0.94)', offset: 0.7 },
    { transform: 'translateY(12px) rotateX(5deg) scale(0.94)' },
  ],
}

/**
 * Each row is the offset, the shift in pixels and the angle in degrees. The swings change sides
 * and shrink until the pose is straight again.
 */
const shake = [
  [0, 0, 0],
  [0.12, -8, -2.5],
  [0.28, 7, 2.2],
  [0.44, -4, -1.4],
  [0.62, 2, 0.7],
  [0.8, -1, 0],
  [1, 0, 0],
].map(([offset, x, angle]) => ({
  offset,
  transform: `translate(${x}px, 6px) rotateX(2deg) rotate(${angle}deg) scale(0.96)`,
}))

/**
 * Connecting has no entry, so changing to it plays nothing here.
 */
const entries: Partial<Record<PebboMascotState, Entry>> = {
  idle: settle,
  disconnected: settle,
  connected: {
    duration: 720,
    keyframes: [
      { transform: 'translateY(-36px) rotateX(-8deg) scale(1, 0.94)' },
      { transform: 'translateY(0) rotateX(0deg) scale(1.08, 0.86)', offset: 0.42 },
      { transform: 'translateY(-4px) rotateX(0deg) scale(0.96, 1.06)', offset: 0.66 },
      { transform: 'translateY(0) rotateX(0deg) scale(1, 1)' },
    ],
  },
  failed: { duration: 460, keyframes: shake },
}
