import { createContext } from 'react'

/** Whether a goo surface draws the backgrounds of the buttons here. */
export const IsInGoo = createContext(false)
