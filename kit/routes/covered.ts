import { createContext, use } from 'react'

/** Whether another page lies over the one around, in its navigator or in one further out. Sheets leave it in sight. */
export const CoveredScope = createContext(false)

export function useIsCovered(): boolean {
  return use(CoveredScope)
}
