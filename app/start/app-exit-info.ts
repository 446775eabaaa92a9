import type { Json } from '../common/json.ts'
import { anyJson, integer, type ValueOf } from '../common/kind.ts'
import { record } from '../common/record.ts'

/** Why a process of the app ended, at the place of the number that the system gives the reason. */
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

const reasonOf = (code: Json): AppExitReason => exitReasons[Number(code)] ?? 'unknown'

/** How the last process of the app ended, as the system reports it. */
export const AppExitInfo = record({
  reason: anyJson.through(reasonOf, (reason) => exitReasons.indexOf(reason)),
  /** Milliseconds since the epoch. */
  timestamp: integer,
})
export interface AppExitInfo extends ValueOf<typeof AppExitInfo> {}

/** Whether the app broke down by itself. */
export const isCrash = (reason: AppExitReason): boolean => crashes.has(reason)

const crashes = new Set<AppExitReason>(['crash', 'crashNative', 'anr', 'initializationFailure'])

/** Whether somebody else ended the app, or the person did: nothing is wrong with it then. */
export const isExternalStop = (reason: AppExitReason): boolean =>
  !isCrash(reason) && reason !== 'other' && reason !== 'unknown'
