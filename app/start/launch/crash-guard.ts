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
 * Keeps a launch that breaks down from doing so for ever: the next one leaves the connection alone, and after two in a
 * row the profile is deselected that may be behind it.
 */
export class BootGuard {
  readonly #preferences: Preferences
  readonly #system: Pick<System, 'lastExit'>

  constructor(preferences: Preferences, system: Pick<System, 'lastExit'>) {
    this.#preferences = preferences
    this.#system = system
  }

  /** Decides what this launch leaves out, and notes that it has begun. */
  async evaluate(currentProfileId: bigint | null): Promise<BootDecision> {
    const [record, exit] = await Promise.all([this.#read(), lastExitInfo(this.#system)])
    const decision = resolveBootDecision(exit, record)
    const { recovery, failures, profile } = decision
    if (recovery !== 'none') {
      commonPrint.log(`Previous launch did not finish: ${describe(decision)}`, 'warning')
    }
    // Nothing waits for the disk: the machine writes it, whatever becomes of the page.
    void this.#save({
      stage: 'starting',
      profileId: recovery === 'clearProfile' ? null : currentProfileId,
      startedAt: Date.now(),
      failureCount: failures,
      lastFailedProfileId: profile ?? record?.lastFailedProfileId ?? null,
      handledExitAt: Math.max(record?.handledExitAt ?? 0, exit?.timestamp ?? 0),
    })
    return decision
  }

  /** The launch has finished. Its failures are forgotten once one finishes with nothing left out. */
  markRunning({ recovery }: BootDecision): Promise<void> {
    return this.#change(
      recovery === 'none' ? { stage: 'running', failureCount: 0 } : { stage: 'running' },
    )
  }

  /** The app is being closed in good order. */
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

/** What a launch leaves out because earlier ones did not finish. */
export interface BootDecision {
  readonly recovery: 'none' | 'skipAutoSetup' | 'clearProfile'
  /** Launches in a row that did not finish. */
  readonly failures: number
  /** What was the current profile in the last of them. */
  readonly profile: bigint | null
  /** Whether the system says that the app broke down. */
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

/** The latest launch, as it was noted down. */
export const BootRecord = salvaging(
  'boot record',
  record({
    /** Null once the app was closed in good order. */
    stage: oneOf(['starting', 'running']).orNull,
    /** The current profile when the launch began. */
    profileId: bigint.orNull,
    /** Milliseconds since the epoch, as the other times. */
    startedAt: integer.or(0),
    failureCount: integer.or(0),
    lastFailedProfileId: bigint.orNull,
    /** When the latest end of the app was that has been taken into account. */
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
  const endedThatLaunch =
    exit !== null && exit.timestamp > handledExitAt && exit.timestamp >= startedAt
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

/** Given when the state is made, as is what it decided. */
export const bootGuardProvider = derive((): BootGuard => {
  throw new Error('The state was made without a guard')
})

export const bootDecisionProvider = hold(neutralDecision)
