import { createContext, use } from 'react'

/** Whether another page covers the surrounding one, in its navigator or an outer one. Sheets don't count. */
export const CoveredScope = createContext(false)

/** Whether anything lies over the surrounding route, such as a dialog, even one that is still closing. */
export const ObstructedScope = createContext(false)

export function useIsCovered(): boolean {
  return use(CoveredScope)
}

export function useIsObstructed(): boolean {
  return use(ObstructedScope)
}
