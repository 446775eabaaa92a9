import { MessageException } from '../../common/exceptions.ts'
import { onWorker } from '../../common/tasks/worker-task.ts'
import type { RawProfile } from '../configuration/raw-profile.ts'
import { ranTooLong, scriptTimeoutMs } from './script-outcome.ts'

/** Runs the person's script, which rewrites a profile. Throws a message for the person if the script fails. */
export async function handleEvaluate(script: string, config: RawProfile): Promise<RawProfile> {
  const outcome = await runScript(script, config)
  if ('failure' in outcome) throw new MessageException(outcome.failure)
  return outcome.profile
}

const runScript = onWorker(
  () => new Worker(new URL('./run-script.worker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./run-script.ts')).runScript,
  // The interpreter checks its deadline only between steps, so a single long step needs this timeout.
  { milliseconds: scriptTimeoutMs + 1000, onTimeout: () => ranTooLong },
)
