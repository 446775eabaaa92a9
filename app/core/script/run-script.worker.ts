/*
 * Serves `runScript` to the page from a worker's own thread.
 */
import { serveTask } from '../../common/tasks/worker-task.ts'
import { runScript } from './run-script.ts'

serveTask(runScript)
