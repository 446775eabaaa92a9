import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { gooOutline } from './outline.ts'
import { followPanes } from './panes.ts'
import './surface.css'

interface GooSurfaceProps extends ComponentProps<'div'> {
  /** A CSS colour. */
  color: string
  /** Whether it casts the shadow of a bar that floats over the page. */
  floating?: boolean
}

/**
 * Draws the backgrounds of the panes inside as one liquid shape, however they are moved. A pane is a `GooPane`, a tonal
 * icon button or a group of tonal buttons.
 */
export function GooSurface(props: GooSurfaceProps) {
  const { color, floating = false, className = '', children, ...box } = props
  const drawing = useRef<SVGSVGElement>(null)
  useLayoutEffect(() => {
    const svg = drawing.current!
    return followPanes(svg, ({ blobs, links }) => {
      svg.firstElementChild!.setAttribute('d', gooOutline(blobs, links))
    })
  }, [])
  return (
    <div className={`goo-surface ${className}`} {...box}>
      <svg
        ref={drawing}
        className="goo"
        data-floating={floating}
        style={{ fill: color }}
        aria-hidden
      >
        <path />
      </svg>
      {children}
    </div>
  )
}

/** A pill in the shape of the `GooSurface` around it. */
export function GooPane({ className = '', ...box }: ComponentProps<'div'>) {
  return <div className={`goo-pane ${className}`} {...box} />
}
