// Runs the service until it is told to stop. Reports its addresses, or in one sentence why it can't start.

import { once } from 'node:events'
import { parentPort, workerData } from 'node:worker_threads'
import { StartError } from '../host/start-error.ts'
import { type Service, type ServiceDocument, startService } from './service.ts'

export interface ToPlay {
  readonly document: ServiceDocument
  readonly file: string
}

export type Playing = Pick<Service, 'localOrigins' | 'pages'>

const host = parentPort!
const { document, file } = workerData as ToPlay
const cleanUp = new AsyncDisposableStack()
try {
  const { localOrigins, pages } = await startService(document, cleanUp, {
    file,
    print: console.log,
  })
  host.postMessage({ localOrigins, pages } satisfies Playing)
  await once(host, 'message')
} catch (error) {
  if (!(error instanceof StartError)) throw error
  host.postMessage(error.message)
} finally {
  await cleanUp.disposeAsync()
}
// An open request to a slow line must not delay Torvane's end. In a worker, this ends only the thread.
process.exit()
