import { compactError } from './compact-error.ts'
import { commonPrint } from './log.ts'

/** Downloaded files that the machine keeps for a while. */
export interface DownloadCache {
  find(url: string): Promise<CachedFile | undefined>
  download(url: string): Promise<CachedFile>
}

export interface CachedFile {
  readonly path: string
  /** Milliseconds since the epoch. */
  readonly validUntil: number
}

/** The cached file where there is one, then a fresh one when there was none or its time has passed. */
export async function* getFileStreamV2(
  cache: DownloadCache,
  url: string,
): AsyncGenerator<CachedFile, void> {
  const cached = await cache.find(url).catch(logFailure)
  if (cached) yield cached
  if (cached && cached.validUntil >= Date.now()) return
  const fresh = await cache.download(url).catch(logFailure)
  if (fresh) yield fresh
}

function logFailure(error: unknown): undefined {
  commonPrint.log(`Cached download error ${compactError(error)}`, 'warning')
}
