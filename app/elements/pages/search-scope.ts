import { type ComponentType, createContext, type ReactNode } from 'react'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'

/** A page's search, created by `AppBarSearchState`. */
export interface AppBarSearch {
  readonly onSearch: (text: string) => void
  readonly InBar: ComponentType<BarSearchProps>
  readonly Docked: ComponentType<SearchProps>
}

export interface SearchProps {
  text: string
  onChange: (text: string) => void
}

export interface BarSearchProps extends SearchProps {
  /** Buttons beside the search field. */
  actions: readonly IconButtonData[]
  /** Buttons before `actions`, which never move into the menu. */
  selection: readonly IconButtonData[]
  /** The app bar that the search covers when it is open. */
  children: ReactNode
}

interface SearchInBar {
  /** The button that opens the search. */
  readonly button: IconButtonData
  /** Which part of the app bar the search covers at present. */
  readonly covers: 'nothing' | 'actions' | 'all'
}

/** The app bar's search for the components within the bar; undefined if the page has none. */
export const SearchScope = createContext<SearchInBar | undefined>(undefined)
