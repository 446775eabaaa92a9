import type { ReactNode } from 'react'
import { SurfaceScope } from '../theme/surface-scope.tsx'
import { useTheme } from '../theme/theme.tsx'

/** Gives what floats over pages its level. In the dark, where shadows hardly show, it is a step lighter. */
export function ChromeScope({ children }: { children: ReactNode }) {
  const isDark = useTheme().colorScheme.brightness === 'dark'
  return <SurfaceScope level={isDark ? 'block' : 'card'}>{children}</SurfaceScope>
}
