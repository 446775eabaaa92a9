/*
 * Serves the building of a configuration as a task inside a worker.
 */
import { serveTask } from '../../common/tasks/worker-task.ts'
import { makeRealProfile } from './make-real-profile.ts'

serveTask(makeRealProfile)
