import { logFailure } from '../../common/log/log.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { endedSession } from '../../platform/api-exception.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { lineCatalog } from '../../platform/operations/line-catalog.ts'
import { active, subscription } from '../../platform/operations/subscription.ts'
import { getProfile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { connectionControlProvider } from '../../state/connection.ts'
import type { Access } from '../../state/container/scope.ts'
import { platformLineKeysProvider, platformLinesProvider } from '../plan/lines.ts'
import { platformProfilesProvider } from '../plan/profiles.ts'
import type { PlatformAccountState } from './state.ts'

interface Renewal {
  readonly session: string
  /** Aborted when the person signs out. */
  readonly signal: AbortSignal
  /** Downloads the profile even if its update isn't due. */
  readonly force: boolean
  /** Updates the account's state. Throws once the signal is aborted. */
  readonly note: (progress: Partial<PlatformAccountState>) => void
}

type StateAccess = Pick<Access, 'read' | 'notifier'>

/** Asks the service for the person's plan, and brings the profile and the lines of the plan up to date. */
export async function renewAccount(
  { session, signal, force, note }: Renewal,
  access: StateAccess,
): Promise<void> {
  const { read, notifier } = access
  note({ step: 'account', message: null })
  const plan = await subscription(read(platformApiProvider), session, signal)
  const isActive = active(plan)
  try {
    // Disconnects first: the person's routes end with the plan, and no connection may continue without them.
    if (!isActive) await read(connectionControlProvider).setRunning(false)
  } finally {
    note({ step: 'profile', subscription: plan, syncedAt: new Date() })
  }
  if (isActive) await notifier(platformProfilesProvider).import(plan, { force, signal })
  note({ step: 'lines' })
  await renewLines(session, signal, access)
  note({ step: null })
}

/** Loads the line catalogue. If that fails, the former one stays. */
async function renewLines(
  session: string,
  signal: AbortSignal,
  { read, notifier }: StateAccess,
): Promise<void> {
  try {
    const catalog = await lineCatalog(read(platformApiProvider), session, signal)
    signal.throwIfAborted()
    notifier(platformLinesProvider).set(catalog)
  } catch (error) {
    if (signal.aborted || endedSession(error)) throw error
    return logFailure('line catalog', error)
  }
  for (const id of read(platformProfilesProvider)) {
    const profile = getProfile(read(profilesProvider), id)
    if (profile) notifier(platformLineKeysProvider).sync(profile)
  }
  void notifier(proxiesActionProvider).restoreRenamedLines()
}
