import { type ComponentType, createContext, type ReactNode } from 'react'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'

/** What `AppBarSearchState` makes. */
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
  /** Stand beside the field. */
  actions: readonly IconButtonData[]
  /** Come before those, and are never folded. */
  selection: readonly IconButtonData[]
  /** The bar that it opens over. */
  children: ReactNode
}

interface SearchInBar {
  /** What opens it. */
  readonly button: IconButtonData
  /** What of the bar lies below it now. */
  readonly covers: 'nothing' | 'actions' | 'all'
}

/** Tells the items of a bar of its search, where it has one. */
export const SearchScope = createContext<SearchInBar | undefined>(undefined)
