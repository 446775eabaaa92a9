import type { AppBarSearch } from '../pages/search-scope.ts'
import { BarSearch } from './bar-search.tsx'
import { DockedSearch } from './docked-search.tsx'

/**
 * The `searchState` of a searchable page. `onSearch` receives each text, and an empty one when the search ends. Only
 * pages that import this load the views of the search.
 */
export function AppBarSearchState(onSearch: (text: string) => void): AppBarSearch {
  return { onSearch, InBar: BarSearch, Docked: DockedSearch }
}
