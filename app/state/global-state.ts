import { hold } from './container/provide.ts'

/** How far the app has come since it was started. */
export interface GlobalState {
  /** Whether the steps of the launch are running. */
  readonly attaching: boolean
  /** Whether they have ended well. */
  readonly attached: boolean
  /** Whether the launch still has to settle the connection. A person who starts it meanwhile does that too. */
  readonly startupPending: boolean
}

export const globalStateProvider = hold<GlobalState>({
  attaching: false,
  attached: false,
  startupPending: true,
})

/** Whether everything can be used. */
export const initProvider = hold(false)

/** Whether the person can see the app. */
export const appVisibleProvider = hold(true)

/** Whether the keys go to the app. It stays visible beside another window that has them. */
export const appFocusedProvider = hold(true)

/** Whether the app leaves the traffic of the device alone. */
export const safeModeProvider = hold(false)
