import { createContext, use } from 'react'

/** The place of an item in its group. */
export type ItemPosition = 'start' | 'middle' | 'end' | 'startAndEnd'

export const ItemPositionProvider = createContext<ItemPosition | undefined>(undefined)

/** Undefined outside of groups. */
export function useItemPosition(): ItemPosition | undefined {
  return use(ItemPositionProvider)
}
