/*
 * Runs the decoding of a stored profile off the calling thread.
 */
import { serveTask } from '../../common/tasks/worker-task.ts'
import { openProfileBase } from './profile-base.ts'

serveTask(openProfileBase)
