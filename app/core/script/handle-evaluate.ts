import { MessageException } from '../../common/exceptions.ts'
import { onWorker } from '../../common/tasks/worker-task.ts'
import type { RawProfile } from '../configuration/raw-profile.ts'
import { longestRun, ranTooLong } from './script-outcome.ts'

/** Lets a script of the person's rewrite a profile. Fails with the sentence that they read. */
export async function handleEvaluate(script: string, config: RawProfile): Promise<RawProfile> {
  const outcome = await runScript(script, config)
  if ('failure' in outcome) throw new MessageException(outcome.failure)
  return outcome.profile
}

const runScript = onWorker(
  () => new Worker(new URL('./run-script.worker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./run-script.ts')).runScript,
  // The interpreter stops by itself, but not within one long step of its own.
  { milliseconds: longestRun + 1000, onTimeout: () => ranTooLong },
)
