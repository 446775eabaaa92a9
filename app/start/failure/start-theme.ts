import { useMemo, useSyncExternalStore } from 'react'
import { seededColorScheme } from '../../../kit/color/color-scheme.ts'
import { themeData } from '../../../kit/theme/theme-data.ts'

/** The theme without any settings: the brand's colour, light or dark like the system. */
export function useStartTheme() {
  const dark = useSyncExternalStore(followSystem, () => systemIsDark.matches)
  return useMemo(() => themeData(seededColorScheme(dark ? 'dark' : 'light', 0xfff47735)), [dark])
}

const systemIsDark = matchMedia('(prefers-color-scheme: dark)')

function followSystem(listener: () => void): () => void {
  systemIsDark.addEventListener('change', listener)
  return () => systemIsDark.removeEventListener('change', listener)
}
