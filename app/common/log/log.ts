import { compactError } from './compact-error.ts'
import { hideAddresses } from './hide-addresses.ts'
import type { LogLevel } from './log-level.ts'

/** Writes the app's log to the console and to all followers. */
export class CommonPrint {
  readonly #followers = new Set<LogFollower>()

  /** Never throws. Hides the parts of URLs that may be secret (see `hideAddresses`). */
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

  /** Passes every later line to the follower, until the returned function is called. */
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

/** Logs what went wrong, a colon and the error. Returns undefined, so that a `catch` can end with it. */
export function logFailure(what: string, error: unknown, level: LogLevel = 'warning'): undefined {
  commonPrint.log(`${what}: ${compactError(error)}`, level)
}
