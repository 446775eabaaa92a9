import type { ReactNode } from 'react'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { derive, hold } from '../container/provide.ts'
import { appSettingProvider } from '../settings.ts'
import { isMobileViewProvider, type ViewMode, viewModeProvider } from './size.ts'

/** A page that the navigation leads to. */
export type PageLabel =
  'dashboard' | 'proxies' | 'simpleConnection' | 'simpleLines' | 'simpleMe' | 'simpleStore'

/** The layouts of the navigation: a dock below the page, or a bar at its side. */
export type NavigationItemMode = 'mobile' | 'desktop'

/** An entry of the navigation. */
export interface NavigationItem {
  readonly glyph: Glyph
  readonly label: PageLabel
  readonly builder: () => ReactNode
  /** The layouts that show the entry; both when missing. */
  readonly modes?: readonly NavigationItemMode[]
}

/** All entries. Overridden by `home`, whose pages they lead to. */
export const navigationItemsStateProvider = derive((): readonly NavigationItem[] => [])

/** The entries of the present layout. */
export const currentNavigationItemsStateProvider = derive(({ watch }) =>
  itemsFor(watch(isMobileViewProvider) ? 'mobile' : 'desktop', watch(navigationItemsStateProvider)),
)

/** The entries that a layout has. */
export const itemsFor = (
  mode: NavigationItemMode,
  items: readonly NavigationItem[],
): NavigationItem[] => items.filter(({ modes }) => modes?.includes(mode) ?? true)

/** The selected page. */
export const currentPageLabelProvider = hold<PageLabel>('dashboard')

/** The page that is shown: the selected one, or the first if the present layout lacks it. */
export const shownPageLabelProvider = derive(({ watch }) => {
  const wanted = watch(currentPageLabelProvider)
  const labels = watch(currentNavigationItemsStateProvider).map(({ label }) => label)
  return labels.includes(wanted) ? wanted : (labels[0] ?? wanted)
})

/** The state of the navigation bar or dock. */
export interface NavigationState {
  readonly pageLabel: PageLabel
  /** The entries of the present layout. */
  readonly navigationItems: readonly NavigationItem[]
  readonly viewMode: ViewMode
  /** The language that the person chose, if any. */
  readonly locale: string | null
  /** The index of the shown page among the entries. */
  readonly currentIndex: number
}

export const navigationStateProvider = derive(({ watch }): NavigationState => {
  const pageLabel = watch(shownPageLabelProvider)
  const navigationItems = watch(currentNavigationItemsStateProvider)
  return {
    pageLabel,
    navigationItems,
    viewMode: watch(viewModeProvider),
    locale: watch(appSettingProvider).locale,
    currentIndex: Math.max(
      0,
      navigationItems.findLastIndex(({ label }) => label === pageLabel),
    ),
  }
})
