import { derive, hold } from './container/provide.ts'

/**
 * When the connection was started, in milliseconds since the epoch; null while it is stopped. It is there from the moment
 * that somebody asks for a connection, and goes when there can't be one.
 */
export const startTimeProvider = hold<number | null>(null)

/** Whether the connection is on, or being switched on. */
export const isStartProvider = derive(({ watch }) => watch(startTimeProvider) !== null)

/** What the rooms below the connection ask of it. It gives the answers. */
export interface ConnectionControl {
  /** Applies the current profile again once its changes have stopped, with `force` even if nothing seems to differ. */
  applyProfileDebounce(options?: { force?: boolean }): void
  /** Ends the connection. Fails when it goes on. */
  setRunning(running: false): Promise<boolean>
}

export const connectionControlProvider = derive(
  (): ConnectionControl => ({
    applyProfileDebounce() {},
    setRunning: async () => true,
  }),
)
