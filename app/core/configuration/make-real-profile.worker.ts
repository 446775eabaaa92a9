import { serveTask } from '../../common/worker-task.ts'
import { makeRealProfile } from './make-real-profile.ts'

serveTask(makeRealProfile)
