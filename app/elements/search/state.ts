import type { AppBarSearch } from '../pages/search-scope.ts'
import { BarSearch } from './bar-search.tsx'
import { DockedSearch } from './docked-search.tsx'

/**
 * The `searchState` of a page that can be searched: it is told each text, and the empty one at the end. It brings the
 * views of the search with it, so that no other page loads them.
 */
export function AppBarSearchState(onSearch: (text: string) => void): AppBarSearch {
  return { onSearch, InBar: BarSearch, Docked: DockedSearch }
}
