import { MessageException } from '../../common/exceptions.ts'
import { isObject, type JsonObject } from '../../common/json.ts'
import { onWorker } from '../../common/worker-task.ts'
import { longestRun, ranTooLong } from './script-outcome.ts'

/** Lets a script of the person's rewrite a configuration. Fails with the sentence that they read. */
export async function handleEvaluate(script: string, config: JsonObject): Promise<JsonObject> {
  const outcome = await runScript(script, { 'proxy-providers': {}, ...config })
  if ('failure' in outcome) throw new MessageException(outcome.failure)
  if (isObject(outcome.returned)) return outcome.returned
  throw new MessageException('script did not return a configuration object')
}

const runScript = onWorker(
  () => new Worker(new URL('./run-script.worker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./run-script.ts')).runScript,
  // The interpreter stops by itself, but not within one long step of its own.
  { milliseconds: longestRun + 1000, onTimeout: () => ranTooLong },
)
