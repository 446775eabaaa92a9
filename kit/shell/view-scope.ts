import { createContext, use } from 'react'

/** Whether the window is laid out as a phone's: the app decides. Style sheets have media queries for all else. */
export const ViewScope = createContext<'mobile' | 'wide'>('wide')

export function useIsMobileView(): boolean {
  return use(ViewScope) === 'mobile'
}
