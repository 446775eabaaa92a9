import type { ReactNode } from 'react'
import type { Glyph } from '../../kit/glyphs/glyph.ts'

/** A page that the navigation leads to. */
export type PageLabel =
  'dashboard' | 'proxies' | 'simpleConnection' | 'simpleLines' | 'simpleMe' | 'simpleStore'

/** The layouts of the navigation: a dock below the page, or a bar at its side. */
export type NavigationItemMode = 'mobile' | 'desktop'

/** How much room the window gives. */
export type ViewMode = 'mobile' | 'laptop' | 'desktop'

/** An entry of the navigation. */
export interface NavigationItem {
  readonly glyph: Glyph
  readonly label: PageLabel
  readonly builder: () => ReactNode
  /** The layouts that have it; both when it doesn't say. */
  readonly modes?: readonly NavigationItemMode[]
}

/** What the shell around the pages draws. */
export interface NavigationState {
  readonly pageLabel: PageLabel
  /** Of the present layout. */
  readonly navigationItems: readonly NavigationItem[]
  readonly viewMode: ViewMode
  /** The language that the person chose, if any. */
  readonly locale: string | null
  /** The place of the page among the entries. */
  readonly currentIndex: number
}

/** The entries that a layout has. */
export const itemsFor = (
  mode: NavigationItemMode,
  items: readonly NavigationItem[],
): NavigationItem[] => items.filter(({ modes }) => modes?.includes(mode) ?? true)
