import { createContext, use } from 'react'

/** Whether the current page belongs to the selected tab. The pages of other tabs stay mounted, but idle. */
export const PageActivityScope = createContext(true)

export function useIsPageActive(): boolean {
  return use(PageActivityScope)
}
