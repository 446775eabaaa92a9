import { type CSSProperties, createContext, type ReactNode, use } from 'react'

/** The ladder of backgrounds: a card lies on the page, a block in a card, an inset in a block. */
export type SurfaceLevel = 'page' | 'card' | 'block' | 'inset'

const raised = { page: 'card', card: 'block', block: 'inset', inset: 'inset' } as const

/** For a box that sets `levelColors` on itself. Others use `SurfaceScope`. */
export const SurfaceLevelContext = createContext<SurfaceLevel>('page')

/**
 * Sets the surface level of its content. Style sheets read the colour of that level from `--level` and that of
 * the next one, for what lies on top, from `--level-raised`.
 */
export function SurfaceScope({ level, children }: { level: SurfaceLevel; children: ReactNode }) {
  return (
    <SurfaceLevelContext value={level}>
      <div style={levelProperties(level)}>{children}</div>
    </SurfaceLevelContext>
  )
}

export function useSurfaceLevel(): SurfaceLevel {
  return use(SurfaceLevelContext)
}

export function useRaisedSurfaceLevel(): SurfaceLevel {
  return raised[useSurfaceLevel()]
}

/** For an element that changes the level, or the colours of all levels, and has no box of its own. */
export function levelProperties(level: SurfaceLevel): CSSProperties {
  return { display: 'contents', ...levelColors(level) }
}

export function levelColors(level: SurfaceLevel): CSSProperties {
  return {
    '--level': `var(--level-${level})`,
    '--level-raised': `var(--level-${raised[level]})`,
  }
}
