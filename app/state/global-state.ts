import { hold } from './container/provide.ts'

/** How far the app has come since it was started. */
export interface GlobalState {
  /** Whether the steps of the launch are running. */
  readonly attaching: boolean
  /** Whether they have ended well. */
  readonly attached: boolean
  /** Whether the launch still has to decide about the connection. The person's own start decides it as well. */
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
