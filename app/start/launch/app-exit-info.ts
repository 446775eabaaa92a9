import type { LastExit, System } from '../../../device/system.ts'
import { logFailure } from '../../common/log/log.ts'

/** How the last process of the app ended. */
export interface AppExitInfo {
  readonly reason: AppExitReason
  /** Milliseconds since the epoch. */
  readonly timestamp: number
}

/** Nothing when the system doesn't know. */
export async function lastExitInfo(system: Pick<System, 'lastExit'>): Promise<AppExitInfo | null> {
  try {
    const exit = await system.lastExit()
    return exit ? describe(exit) : null
  } catch (error) {
    logFailure('Failed to read the last process exit info', error)
    return null
  }
}

const describe = ({ reason, timestamp }: LastExit): AppExitInfo => ({
  reason: exitReasons[reason] ?? 'unknown',
  timestamp,
})

/** Each at the place of the number that the system gives it. */
const exitReasons = [
  'unknown',
  'exitSelf',
  'signaled',
  'lowMemory',
  'crash',
  'crashNative',
  'anr',
  'initializationFailure',
  'permissionChange',
  'excessiveResourceUsage',
  'userRequested',
  'userStopped',
  'dependencyDied',
  'other',
  'freezer',
  'packageStateChange',
  'packageUpdated',
] as const
export type AppExitReason = (typeof exitReasons)[number]

/** Whether the app broke down by itself. */
export const isCrash = (reason: AppExitReason): boolean => crashes.has(reason)

const crashes = new Set<AppExitReason>(['crash', 'crashNative', 'anr', 'initializationFailure'])

/** Whether somebody else ended the app, or the person did: nothing is wrong with it then. */
export const isExternalStop = (reason: AppExitReason): boolean =>
  !isCrash(reason) && reason !== 'other' && reason !== 'unknown'
