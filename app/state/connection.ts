import { derive, hold } from './container/provide.ts'

/**
 * When the connection was started, on the clock of `performance.now()`; null while it is stopped. It is set as soon as
 * a connection is requested, and reset if that fails.
 */
export const startTimeProvider = hold<number | null>(null)

/** Whether the connection is on, or being switched on. */
export const isStartProvider = derive(({ watch }) => watch(startTimeProvider) !== null)

/** What earlier rooms need of the connection, which overrides `connectionControlProvider`. */
export interface ConnectionControl {
  /** Applies the current profile, debounced. With `force`, the core gets it even if nothing has changed. */
  applyProfileDebounce(options?: { force?: boolean }): void
  /** Stops the connection. Throws if it can't be stopped. */
  setRunning(running: false): Promise<boolean>
}

export const connectionControlProvider = derive(
  (): ConnectionControl => ({
    applyProfileDebounce() {},
    setRunning: async () => true,
  }),
)
