import type { System } from '../../../device/system.ts'
import { commonPrint } from '../../common/log/log.ts'
import type { Preferences } from '../../common/machine/preferences.ts'
import { bigint, integer, oneOf, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { salvaging } from '../../common/records/salvage.ts'
import { derive, hold } from '../../state/container/provide.ts'
import {
  type AppExitInfo,
  type AppExitReason,
  isCrash,
  isExternalStop,
  lastExitInfo,
} from './app-exit-info.ts'

/**
 * Prevents repeated crashes at launch. After an unfinished launch, the next one doesn't set up the connection. After
 * two in a row, the current profile is deselected, since it may be the cause.
 */
export class BootGuard {
  readonly #preferences: Preferences
  readonly #system: Pick<System, 'lastExit'>

  constructor(preferences: Preferences, system: Pick<System, 'lastExit'>) {
    this.#preferences = preferences
    this.#system = system
  }

  /** Decides what this launch skips, and stores that it has started. */
  async evaluate(currentProfileId: bigint | null): Promise<BootDecision> {
    const [record, exit] = await Promise.all([this.#read(), lastExitInfo(this.#system)])
    const decision = resolveBootDecision(exit, record)
    const { recovery, failures, profile } = decision
    if (recovery !== 'none') {
      commonPrint.log(`Previous launch did not finish: ${describe(decision)}`, 'warning')
    }
    // Not awaited: the host writes the record even if the page crashes.
    void this.#save({
      stage: 'starting',
      profileId: recovery === 'clearProfile' ? null : currentProfileId,
      startedAt: new Date().getTime(),
      failureCount: failures,
      lastFailedProfileId: profile ?? record?.lastFailedProfileId ?? null,
      handledExitAt: exit?.timestamp ?? record?.handledExitAt ?? 0,
    })
    return decision
  }

  /** Stores that the launch has finished. The failure count is reset only if nothing was skipped. */
  markRunning({ recovery }: BootDecision): Promise<void> {
    return this.#change(
      recovery === 'none' ? { stage: 'running', failureCount: 0 } : { stage: 'running' },
    )
  }

  /** Stores that the app was closed regularly. */
  markClosed(): Promise<void> {
    return this.#change({ stage: null, failureCount: 0 })
  }

  async #change(change: Partial<BootRecord>): Promise<void> {
    const record = await this.#read()
    if (record) await this.#save({ ...record, ...change })
  }

  #read(): Promise<BootRecord | undefined> {
    return this.#preferences.getBootRecord(BootRecord.fromJson)
  }

  async #save(record: BootRecord): Promise<void> {
    await this.#preferences.saveBootRecord(BootRecord.toJson(record))
  }
}

/** What a launch skips because earlier ones didn't finish. */
export interface BootDecision {
  readonly recovery: 'none' | 'skipAutoSetup' | 'clearProfile'
  /** The number of consecutive launches that didn't finish. */
  readonly failures: number
  /** The current profile during the last unfinished launch. */
  readonly profile: bigint | null
  /** Whether the system has reported a crash. */
  readonly confirmed: boolean
  readonly exitReason: AppExitReason | null
}

const neutralDecision: BootDecision = {
  recovery: 'none',
  failures: 0,
  profile: null,
  confirmed: false,
  exitReason: null,
}

/** The stored record of the latest launch. */
export const BootRecord = salvaging(
  'boot record',
  record({
    /** Null after the app was closed regularly. */
    stage: oneOf(['starting', 'running']).orNull,
    /** The current profile when the launch began. */
    profileId: bigint.orNull,
    /** Milliseconds since the epoch, like all times here. */
    startedAt: integer.or(0),
    failureCount: integer.or(0),
    lastFailedProfileId: bigint.orNull,
    /** The time of the last process exit that was evaluated. */
    handledExitAt: integer.or(0),
  }),
)
export interface BootRecord extends ValueOf<typeof BootRecord> {}

export function resolveBootDecision(
  exit: AppExitInfo | null,
  record: BootRecord | undefined,
): BootDecision {
  if (record?.stage !== 'starting') return neutralDecision
  const { startedAt, handledExitAt, failureCount, profileId } = record
  // A launch in the future began while the clock was wrong, and can't be compared.
  const isComparable = startedAt <= new Date().getTime()
  const endedThatLaunch =
    exit !== null &&
    exit.timestamp !== handledExitAt &&
    (exit.timestamp >= startedAt || !isComparable)
  const exitReason = endedThatLaunch ? exit.reason : null
  if (exitReason && isExternalStop(exitReason)) return { ...neutralDecision, exitReason }
  const failures = failureCount + 1
  return {
    recovery: failures >= 2 && profileId !== null ? 'clearProfile' : 'skipAutoSetup',
    failures,
    profile: profileId,
    confirmed: exitReason !== null && isCrash(exitReason),
    exitReason,
  }
}

function describe({ recovery, failures, profile, confirmed, exitReason }: BootDecision): string {
  return `BootDecision(${recovery}, failures: ${failures}, profile: ${profile}, confirmed: ${confirmed}, exit: ${exitReason ?? '-'})`
}

/** `createState` provides the guard and its decision. */
export const bootGuardProvider = derive((): BootGuard => {
  throw new Error('The state was made without a guard')
})

export const bootDecisionProvider = hold(neutralDecision)
