/*
 * Renders the elements of a glass pane and hands them to a `LiquidGlassPane`, which draws on them
 * outside React. Layout effects create it, paint it when the look changes and, if asked, light it
 * while pressed. Their order matters: the first fills the `pane` ref that the later ones read.
 */
import { useId, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react'
import { useTheme } from '../../theme/theme.tsx'
import type { LiquidGlassProps } from '../liquid-glass.tsx'
import { type GlassSettings, LiquidGlassPane } from './pane.ts'
import { presets } from './presets.ts'
import { glowWhilePressed } from './press-glow.ts'
import './pane.css'

/** The elements of a pane. A `LiquidGlassPane` draws with them, whose `quality` and `drawing` can't change. */
export function PaneView(props: LiquidGlassProps & GlassSettings) {
  const { quality, drawing, style, radius, shadow, rim, glows = false, ref } = props
  const { colorScheme } = useTheme()
  // A preset returns a new object on each call, which would otherwise repaint the pane at every
  // render.
  const resolved = useMemo(
    () => (typeof style === 'string' ? presets[style](colorScheme) : style),
    [style, colorScheme],
  )
  const id = useId()
  const box = useRef<HTMLSpanElement>(null)
  const pane = useRef<LiquidGlassPane>(null)
  useLayoutEffect(() => {
    const made = new LiquidGlassPane(box.current!, quality)
    pane.current = made
    return () => made.dispose()
  }, [quality])
  // A prop that is left out arrives as undefined and replaces the earlier value, so dropping
  // `radius` gives a capsule again. Glow and goo aren't passed, and stay as they were painted.
  useLayoutEffect(() => {
    pane.current!.paint({ style: resolved, radius, shadow, rim })
  }, [resolved, radius, shadow, rim])
  useLayoutEffect(
    () => (glows ? glowWhilePressed(pane.current!, box.current!.parentElement!) : undefined),
    [glows],
  )
  useImperativeHandle(ref, () => pane.current!, [])
  return (
    <span ref={box} className="glass" aria-hidden>
      <span className="glass-body" />
      <span className="glass-edge" />
      <svg className="glass-goo" aria-hidden>
        {drawing === 'refraction' && (
          <filter
            id={`${id}bend`}
            x={0}
            y={0}
            filterUnits="userSpaceOnUse"
            colorInterpolationFilters="sRGB"
          />
        )}
        <GooEdge id={id} />
      </svg>
    </span>
  )
}

/** Each edge is the shape less a shifted copy of it: a stroke would also show where the contours of goo overlap. */
function GooEdge({ id }: { id: string }) {
  // The pane sets `d` on this one path, and the nine `use` elements of the three edges follow.
  return (
    <>
      <defs>
        <path id={`${id}goo`} />
      </defs>
      {['lit', 'reflected', 'outline'].map((edge) => (
        <g key={edge} className={edge}>
          <mask id={id + edge}>
            <use href={`#${id}goo`} />
            <use href={`#${id}goo`} />
          </mask>
          <use href={`#${id}goo`} mask={`url(#${id}${edge})`} />
        </g>
      ))}
    </>
  )
}
