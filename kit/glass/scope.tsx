import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react'
import type { GlassSettings } from './drawing/pane.ts'
import type * as Renderer from './drawing/renderer.ts'

/** `standard` blurs once, and has no colour fringes. */
export type LiquidGlassQuality = 'standard' | 'ultra'

/** Frost only blurs, at a third of the cost. */
export type GlassDrawing = 'refraction' | 'frost'

type Glass = GlassSettings & typeof Renderer

const GlassContext = createContext<Glass | null>(null)

interface LiquidGlassScopeProps {
  /** Without one there is no glass, and nothing of it is loaded. */
  quality?: LiquidGlassQuality
  /** By default the best one that the browser draws fast enough. */
  drawing?: GlassDrawing
  children: ReactNode
}

/** Turns on the glass panes inside, as soon as the renderer has been loaded. */
export function LiquidGlassScope({ quality, drawing, children }: LiquidGlassScopeProps) {
  const [renderer, setRenderer] = useState<typeof Renderer>()
  useEffect(() => {
    if (quality) import('./drawing/renderer.ts').then(setRenderer, reportError)
  }, [quality])
  const glass = useMemo(() => {
    if (!quality || !renderer) return null
    return { ...renderer, quality, drawing: drawing ?? renderer.bestDrawing() }
  }, [quality, drawing, renderer])
  return <GlassContext value={glass}>{children}</GlassContext>
}

/** The quality and the styles of glass; null where surfaces are plain. */
export function useLiquidGlass(): Glass | null {
  return use(GlassContext)
}
