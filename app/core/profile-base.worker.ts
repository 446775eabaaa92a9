/*
 * Passes `openProfileBase` to `serveTask` as soon as the module loads.
 */
import { serveTask } from '../common/worker-task.ts'
import { openProfileBase } from './profile-base.ts'

serveTask(openProfileBase)
