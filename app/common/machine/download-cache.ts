import type { Files } from '../../../device/files.ts'
import type { Http, HttpRequest } from '../../../device/http.ts'
import { day, isDue, minute } from '../date-time.ts'
import { toMd5 } from '../encodings/to-md5.ts'
import { compactError } from '../log/compact-error.ts'
import { commonPrint } from '../log/log.ts'
import { TaskPool } from '../tasks/task-pool.ts'

/** Downloaded files that the machine keeps for a while. */
export interface DownloadCache {
  find(url: string): Promise<CachedFile | undefined>
  download(url: string, limits: Limits): Promise<CachedFile>
}

/** A download that exceeds these limits fails. */
type Limits = Pick<HttpRequest, 'maxBodyBytes' | 'publicOnly'>

export interface CachedFile {
  readonly path: string
  readonly isOutdated: boolean
}

/** Yields the cached file if there is one, and then a new download if there was none or it has expired. */
export async function* getFileStreamV2(
  cache: DownloadCache,
  url: string,
  limits: Limits,
): AsyncGenerator<CachedFile, void> {
  const cached = await cache.find(url).catch(logDownloadFailure)
  if (cached) yield cached
  if (cached && !cached.isOutdated) return
  const fresh = await cache.download(url, limits).catch(logDownloadFailure)
  if (fresh) yield fresh
}

function logDownloadFailure(error: unknown): undefined {
  commonPrint.log(`Cached download error ${compactError(error)}`, 'warning')
}

/** Keeps the files in a folder, at most 200 of them, each valid for 30 days. */
export class DownloadFolder implements DownloadCache {
  readonly #path
  readonly #files
  readonly #http
  readonly #pool = new TaskPool(8)
  readonly #running = new Map<string, Promise<CachedFile>>()

  constructor(path: string, files: Files, http: Http) {
    this.#path = path
    this.#files = files
    this.#http = http
  }

  async find(url: string): Promise<CachedFile | undefined> {
    const path = this.#pathFor(url)
    const facts = await this.#files.stat(path)
    return facts && { path, isOutdated: isDue(new Date(facts.modified), validity) }
  }

  /** Concurrent calls for the same URL share one download. */
  download(url: string, limits: Limits): Promise<CachedFile> {
    const download =
      this.#running.get(url) ??
      this.#pool.run(() => this.#download(url, limits)).finally(() => this.#running.delete(url))
    this.#running.set(url, download)
    return download
  }

  async #download(url: string, limits: Limits): Promise<CachedFile> {
    const path = this.#pathFor(url)
    await this.#http.download({ url, timeout, ...limits }, path)
    await this.#removeOldest()
    return { path, isOutdated: false }
  }

  async #removeOldest(): Promise<void> {
    const names = await this.#files.list(this.#path)
    if (names.length <= maxFiles) return
    const ages = names.map(async (name) => {
      const path = `${this.#path}/${name}`
      return { path, modified: (await this.#files.stat(path))?.modified ?? 0 }
    })
    const newestFirst = (await Promise.all(ages)).sort((a, b) => b.modified - a.modified)
    for (const { path } of newestFirst.slice(maxFiles)) await this.#files.remove(path)
  }

  #pathFor(url: string): string {
    return `${this.#path}/${toMd5(url)}`
  }
}

const maxFiles = 200
const validity = 30 * day
const timeout = minute
