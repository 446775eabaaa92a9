/*
 * Offers the decryption of subscription envelopes as a worker's task.
 */
import { serveTask } from '../common/worker-task.ts'
import { openEnvelope } from './subscription-envelope.ts'

serveTask(openEnvelope)
