import { uptime } from 'node:os'

/** A clock that nobody sets, in milliseconds. It goes on while the machine sleeps, which `performance.now()` may not. */
export const uptimeMs = (): number => uptime() * 1000
