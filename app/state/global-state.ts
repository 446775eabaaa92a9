import { hold } from './container/provide.ts'

/** The progress of the launch. */
export interface GlobalState {
  /** Whether the launch is running. */
  readonly attaching: boolean
  /** Whether the launch has succeeded. */
  readonly attached: boolean
  /** Whether the launch still decides if the app connects. Connecting by hand settles that too. */
  readonly startupPending: boolean
}

export const globalStateProvider = hold<GlobalState>({
  attaching: false,
  attached: false,
  startupPending: true,
})

/** Whether the launch is complete. */
export const initProvider = hold(false)

/** Whether the person can see the app. */
export const appVisibleProvider = hold(true)

/** Whether the app has the keyboard focus. It can be visible without it, beside another window. */
export const appFocusedProvider = hold(true)

/** Whether a text field has the focus. */
export const typingProvider = hold(false)

/** In safe mode, the app never opens a connection. */
export const safeModeProvider = hold(false)
