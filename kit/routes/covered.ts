import { createContext, use } from 'react'

/** Whether another page lies over the one around, in its navigator or in one further out. Sheets leave it in sight. */
export const CoveredScope = createContext(false)

/** Whether anything lies over it, such as a dialog, or is still on its way out. */
export const ObstructedScope = createContext(false)

export function useIsCovered(): boolean {
  return use(CoveredScope)
}

export function useIsObstructed(): boolean {
  return use(ObstructedScope)
}
