import { createContext, use } from 'react'

/** Whether the page around is the one that a person uses. The pages of other tabs stay, and rest. */
export const PageActivityScope = createContext(true)

export function useIsPageActive(): boolean {
  return use(PageActivityScope)
}
