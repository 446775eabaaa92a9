import { serveTask } from '../../common/worker-task.ts'
import { runScript } from './run-script.ts'

serveTask(runScript)
