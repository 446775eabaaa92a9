import { compactError } from './compact-error.ts'
import { hideAddresses } from './hide-addresses.ts'
import type { LogLevel } from './log-level.ts'

/** Writes the app's log: to the console, and to whoever follows it. */
export class CommonPrint {
  readonly #followers = new Set<LogFollower>()

  /** Never fails. What an address says beyond its host is left out. */
  log(text: string, logLevel: LogLevel = 'info'): void {
    const line = `[APP] ${hideAddresses(text)}`
    console[consoleMethods[logLevel]](line)
    for (const follower of this.#followers) {
      try {
        follower(line, logLevel)
      } catch (error) {
        console.error(error)
      }
    }
  }

  /** Tells every later line to the follower, until the returned function is called. */
  follow(follower: LogFollower): () => void {
    this.#followers.add(follower)
    return () => this.#followers.delete(follower)
  }
}

export type LogFollower = (line: string, logLevel: LogLevel) => void

const consoleMethods = {
  debug: 'debug',
  info: 'info',
  warning: 'warn',
  error: 'error',
  silent: 'debug',
} as const satisfies Record<LogLevel, keyof Console>

export const commonPrint = new CommonPrint()

/** Logs what went wrong, and the error behind a colon. A `catch` may give its result for what it didn't get. */
export function logFailure(what: string, error: unknown, level: LogLevel = 'warning'): undefined {
  commonPrint.log(`${what}: ${compactError(error)}`, level)
}
