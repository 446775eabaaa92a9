import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import type { LiquidGlassPane } from '../glass/drawing/pane.ts'
import { LiquidGlass, type LiquidGlassProps } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { gooOutline } from './outline.ts'
import { followPanes } from './panes.ts'
import { IsInGoo } from './scope.ts'
import './surface.css'

interface GooSurfaceProps extends ComponentProps<'div'> {
  /** A CSS colour. */
  color: string
  /** Whether it casts the shadow of a bar that floats over the page. */
  floating?: boolean
  /** Takes the place of colour and shadow while glass is on. */
  glass?: LiquidGlassProps['style']
}

/**
 * Draws the backgrounds of the panes inside as one liquid shape, however they are moved. A pane is a `GooPane`, a tonal
 * icon button or a group of tonal buttons.
 */
export function GooSurface(props: GooSurfaceProps) {
  const { color, floating = false, glass: style, className = '', children, ...box } = props
  const scope = useLiquidGlass()
  const glass = style ? scope : null
  const drawing = useRef<SVGSVGElement>(null)
  const glassBox = useRef<HTMLSpanElement>(null)
  const pane = useRef<LiquidGlassPane>(null)
  useLayoutEffect(() => {
    const svg = drawing.current!
    return followPanes(svg, (panes) => {
      if (glass) glass.paintGoo(pane.current!, glassBox.current!, panes)
      else svg.firstElementChild!.setAttribute('d', gooOutline(panes.blobs, panes.links))
    })
  }, [glass])
  return (
    <div className={`goo-surface ${className}`} {...box}>
      <svg
        ref={drawing}
        className="goo"
        data-floating={floating}
        style={{ fill: color }}
        aria-hidden
      >
        {!glass && <path />}
      </svg>
      {glass && style && (
        <span ref={glassBox} className="goo-glass">
          <LiquidGlass ref={pane} style={style} />
        </span>
      )}
      <IsInGoo value>{children}</IsInGoo>
    </div>
  )
}

/** A pill in the shape of the `GooSurface` around it. */
export function GooPane({ className = '', ...box }: ComponentProps<'div'>) {
  return <div className={`goo-pane ${className}`} {...box} />
}
