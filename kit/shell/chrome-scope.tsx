import type { ReactNode } from 'react'
import { SurfaceScope } from '../theme/surface-scope.tsx'
import { useTheme } from '../theme/theme.tsx'

/** Sets the surface level of what floats over pages: a step lighter in dark themes, where shadows hardly show. */
export function ChromeScope({ children }: { children: ReactNode }) {
  const isDark = useTheme().colorScheme.brightness === 'dark'
  return <SurfaceScope level={isDark ? 'block' : 'card'}>{children}</SurfaceScope>
}
