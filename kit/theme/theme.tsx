import { createContext, type ReactNode, use, useMemo } from 'react'
import { levelProperties, useSurfaceLevel } from './surface-scope.tsx'
import { defaultTheme, type ThemeData } from './theme-data.ts'
import { themeProperties } from './theme-properties.ts'
import '../motion/easings.css'
import './fonts.css'
import './surface.css'
import './theme.css'

const ThemeContext = createContext<ThemeData | undefined>(undefined)

/**
 * Gives everything inside its colours, fonts and sizes, as custom properties. Another theme so changes the whole page
 * without a component being rendered again.
 */
export function Theme({ data, children }: { data: ThemeData; children: ReactNode }) {
  const level = useSurfaceLevel()
  const properties = useMemo(() => themeProperties(data), [data])
  return (
    <ThemeContext value={data}>
      <div className="theme" style={{ ...properties, ...levelProperties(level) }}>
        {children}
      </div>
    </ThemeContext>
  )
}

/** For what a style sheet can't draw or decide. The caller is rendered again with every change of the theme. */
export function useTheme(): ThemeData {
  return use(ThemeContext) ?? defaultTheme()
}

/** The lighter surfaces that dark sheets, dialogs and menus have: what lies above the page is nearer to the light. */
export function ElevatedSurfaceTheme({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const level = useSurfaceLevel()
  const elevated = useMemo(
    () => ({ ...theme, colorScheme: theme.elevatedColorScheme ?? theme.colorScheme }),
    [theme],
  )
  return (
    <ThemeContext value={elevated}>
      <div className="elevated-surface-theme" style={levelProperties(level)}>
        {children}
      </div>
    </ThemeContext>
  )
}

/** Whether an element lies on elevated surfaces, so that a menu it opens can follow. */
export function isElevated(element: Element): boolean {
  return element.closest('.elevated-surface-theme') !== null
}
