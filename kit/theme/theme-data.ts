import { type ColorScheme, seededColorScheme } from '../color/color-scheme.ts'
import { isDesktop, type TargetPlatform, targetPlatform } from './platform.ts'

/** How the kit looks. A change is a new object. */
export interface ThemeData {
  readonly colorScheme: ColorScheme
  /** The scheme of sheets, dialogs and menus, where it differs. It may differ in the surfaces only. */
  readonly elevatedColorScheme?: ColorScheme
  readonly platform: TargetPlatform
  /** The platform's own font unless one is named. */
  readonly fontFamily?: string
  readonly fontFamilyFallback?: readonly string[]
  readonly visualDensity: VisualDensity
  readonly tapTargetSize: TapTargetSize
}

/** How much larger, or below 0 smaller, controls are than usual, in steps of 4 pixels. */
export interface VisualDensity {
  readonly horizontal: number
  readonly vertical: number
}

/** Whether a small control can be tapped beside its edge, as a finger needs it. */
export type TapTargetSize = 'padded' | 'shrinkWrap'

export function themeData(
  colorScheme: ColorScheme,
  looks: Partial<Omit<ThemeData, 'colorScheme'>> = {},
): ThemeData {
  const { platform = targetPlatform() } = looks
  const step = isDesktop(platform) ? -2 : 0
  return {
    visualDensity: { horizontal: step, vertical: step },
    tapTargetSize: isDesktop(platform) ? 'shrinkWrap' : 'padded',
    ...looks,
    platform,
    colorScheme,
  }
}

let fallback: ThemeData | undefined

/** The theme of what is shown outside any other. */
export function defaultTheme(): ThemeData {
  fallback ??= themeData(seededColorScheme('light', 0xff6750a4, 'soft'))
  return fallback
}
