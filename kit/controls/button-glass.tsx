import { createContext, use } from 'react'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { IsInGoo } from '../goo/scope.ts'

/** Whether the buttons inside get glass panes while glass is on. */
export const GlassButtons = createContext(false)

/** The glass pane of a button or of a button group. In a goo surface, the surface draws it. */
export function ButtonGlass({ tinted = false }: { tinted?: boolean }) {
  const hasPane = use(GlassButtons) && !use(IsInGoo)
  return hasPane && <LiquidGlass style={tinted ? 'tinted' : 'regular'} glows />
}
