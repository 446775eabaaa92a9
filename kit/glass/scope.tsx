import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react'
import type { GlassSettings } from './drawing/pane.ts'
import type * as Workshop from './drawing/workshop.ts'

/** `standard` blurs once, and has no colour fringes. */
export type LiquidGlassQuality = 'standard' | 'ultra'

/** Frost bends nothing, and costs a third. */
export type GlassDrawing = 'refraction' | 'frost'

type Glass = GlassSettings & typeof Workshop

const GlassContext = createContext<Glass | null>(null)

interface LiquidGlassScopeProps {
  /** Without one there is no glass, and nothing of it is loaded. */
  quality?: LiquidGlassQuality
  /** The best that the browser does quickly, unless one is asked for. */
  drawing?: GlassDrawing
  children: ReactNode
}

/** Turns the panes inside on, as soon as what draws them has been loaded. */
export function LiquidGlassScope({ quality, drawing, children }: LiquidGlassScopeProps) {
  const [workshop, setWorkshop] = useState<typeof Workshop>()
  useEffect(() => {
    if (quality) import('./drawing/workshop.ts').then(setWorkshop, reportError)
  }, [quality])
  const glass = useMemo(() => {
    if (!quality || !workshop) return null
    return { ...workshop, quality, drawing: drawing ?? workshop.bestDrawing() }
  }, [quality, drawing, workshop])
  return <GlassContext value={glass}>{children}</GlassContext>
}

/** The quality and the styles of glass; null where surfaces are plain. */
export function useLiquidGlass(): Glass | null {
  return use(GlassContext)
}
