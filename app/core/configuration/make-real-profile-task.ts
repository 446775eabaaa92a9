import { onWorker } from '../../common/tasks/worker-task.ts'

/** Builds the core's configuration in a worker. */
export const makeRealProfileTask = onWorker(
  () => new Worker(new URL('./make-real-profile.worker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./make-real-profile.ts')).makeRealProfile,
)
