import { createContext, use } from 'react'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { IsInGoo } from '../goo/scope.ts'

/** Whether the buttons inside are of glass while that is on. */
export const GlassButtons = createContext(false)

/** The pane of a button, or of a group of them, where it has one. */
export function ButtonGlass({ tinted = false }: { tinted?: boolean }) {
  const hasPane = use(GlassButtons) && !use(IsInGoo)
  return hasPane && <LiquidGlass style={tinted ? 'tinted' : 'regular'} glows />
}
