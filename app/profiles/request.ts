/*
 * Fetches a URL into a file or as text. For a file, `downloadManagedProvider` is asked first, and
 * the HTTP client does the work when it gives undefined, as it does by default. The start of the
 * saved file then decides whether it is an envelope, which is opened on a worker and replaced at
 * the same path. Errors on either way are logged and thrown on.
 */
import type { HttpAnswer, HttpHead } from '../../device/http.ts'
import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { onWorker } from '../common/worker-task.ts'
import { deviceProvider } from '../state/device.ts'
import { httpClientProvider } from '../state/http-client.ts'
import { derive } from '../state/provide.ts'
import type { Access } from '../state/scope.ts'
import { envelopeStart, isEnvelope, openEnvelope } from './subscription-envelope.ts'

type Read = Access['read']

/** Downloads a subscription to a file, and opens it where the service encrypted it. */
export async function getFileResponseForUrl(
  url: string,
  path: string,
  read: Read,
): Promise<HttpHead> {
  try {
    const head = await downloadFile(url, path, read)
    const { files } = read(deviceProvider)
    // Just the start is read at first, so a plain file is not loaded into memory as a whole.
    const start = await files.readStart(path, envelopeStart)
    const envelope = start && isEnvelope(start) && (await files.readBytes(path))
    // The envelope is opened before `write` is called. If that fails, the downloaded bytes stay at
    // `path` and the whole call rejects.
    if (envelope) await files.write(path, await openOnWorker(envelope, url))
    return head
  } catch (error) {
    throw logged('getFileResponseForUrl', error)
  }
}

export async function getTextResponseForUrl(url: string, read: Read): Promise<string> {
  try {
    const { body } = await read(httpClientProvider).request({ url, timeout })
    return new TextDecoder().decode(body)
  } catch (error) {
    throw logged('getTextResponseForUrl', error)
  }
}

/** Downloads a subscription that the commercial service manages; gives nothing for the address of anybody else. */
export type DownloadManaged = (url: string) => Promise<HttpAnswer> | undefined

/** The account answers: it knows the service and the person's session. */
export const downloadManagedProvider = derive((): DownloadManaged => () => undefined)

/** In milliseconds. */
const timeout = 20_000

const openOnWorker = onWorker(
  () =>
    new Worker(new URL('./subscription-envelope.worker.ts', import.meta.url), { type: 'module' }),
  async () => openEnvelope,
)

async function downloadFile(url: string, path: string, read: Read): Promise<HttpHead> {
  const managed = read(downloadManagedProvider)(url)
  if (!managed) return await read(httpClientProvider).download({ url, timeout }, path)
  // Whether the address is managed was known at once, and just the answer takes time. Its body is
  // in memory, so it is written here, whereas `download` gets the path itself.
  const answer = await managed
  await read(deviceProvider).files.write(path, answer.body)
  return answer
}

/**
 * Gives back the same error object, so callers can still check its type and properties.
 */
function logged(operation: string, error: unknown): unknown {
  commonPrint.log(`${operation} error ${compactError(error)}`, 'warning')
  return error
}
