import { type ReactNode, useMemo, useSyncExternalStore } from 'react'
import { seededColorScheme } from '../../kit/color/color-scheme.ts'
import { Theme } from '../../kit/theme/theme.tsx'
import { themeData } from '../../kit/theme/theme-data.ts'
import './bare-page.css'

/** A page for when there are no settings yet. */
export function StartPage({ children }: { children?: ReactNode }) {
  return (
    <Theme data={useStartTheme()}>
      <div className="surface start-page">{children}</div>
    </Theme>
  )
}

/** In the app's own colour, light or dark as the system is. */
export function useStartTheme() {
  const dark = useSyncExternalStore(followSystem, () => systemIsDark.matches)
  return useMemo(() => themeData(seededColorScheme(dark ? 'dark' : 'light', 0xfff47735)), [dark])
}

const systemIsDark = matchMedia('(prefers-color-scheme: dark)')

function followSystem(listener: () => void): () => void {
  systemIsDark.addEventListener('change', listener)
  return () => systemIsDark.removeEventListener('change', listener)
}
