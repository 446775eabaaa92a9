import type { LastExit, System } from '../../../device/system.ts'
import { logFailure } from '../../common/log/log.ts'

/** How the last process of the app ended. */
export interface AppExitInfo {
  readonly reason: AppExitReason
  /** Milliseconds since the epoch. */
  readonly timestamp: number
}

/** Returns why the last process ended; null if the system doesn't know. */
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

/** The reasons, at the index that is the system's number for them. */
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

/** Whether the app has crashed. */
export const isCrash = (reason: AppExitReason): boolean => crashes.has(reason)

const crashes = new Set<AppExitReason>(['crash', 'crashNative', 'anr', 'initializationFailure'])

/** Whether the system or the person has ended the app, which is no sign of an error. */
export const isExternalStop = (reason: AppExitReason): boolean =>
  !isCrash(reason) && reason !== 'other' && reason !== 'unknown'
