import type { Files } from '../../../device/files.ts'
import { getBase64 } from '../../common/addresses/image-address.ts'
import { logFailure } from '../../common/log/log.ts'
import { type DownloadCache, getFileStreamV2 } from '../../common/machine/download-cache.ts'
import { derive } from '../../state/container/provide.ts'
import type { Access } from '../../state/container/scope.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { downloadCacheProvider } from '../../state/machine/download-cache.ts'
import { type Bytes, IconBytesCache } from './bytes-cache.ts'
import { pictureOf } from './picture.ts'

/** Loads the external icons of the service and of profiles, which are given as URL or as base64 data. */
export class TargetIcons {
  readonly #remote = new IconBytesCache()
  readonly #decoded = new IconBytesCache()
  readonly #downloads: DownloadCache
  readonly #files: Files

  constructor(downloads: DownloadCache, files: Files) {
    this.#downloads = downloads
    this.#files = files
  }

  /** Yields the cached picture of a source, then a newer one after the download. A failure is logged, not thrown. */
  async *pictures(source: string): AsyncGenerator<Blob, void> {
    try {
      for await (const bytes of this.#versions(source)) {
        const picture = await pictureOf(bytes, source).catch((error: unknown) => {
          this.#remote.remove(source)
          logIconFailure('read', source, error)
        })
        if (picture) yield picture
      }
    } catch (error) {
      logIconFailure('read', source, error)
    }
  }

  /** Whether the source is a URL or valid base64 data. */
  isKnown(source: string): boolean {
    return isLink(source) || this.#inline(source) !== null
  }

  /** Downloads an icon. It is drawn only when it is shown, since a costly one takes more than a second. */
  async precache(source: string): Promise<void> {
    if (this.#remote.has(source)) return
    try {
      for await (const _ of this.#versions(source));
    } catch (error) {
      logIconFailure('precache', source, error)
    }
  }

  async *#versions(source: string): AsyncGenerator<Bytes, void> {
    const inline = this.#inline(source)
    let latest = inline ?? this.#remote.get(source)
    if (latest) yield latest
    if (inline || !isLink(source)) return
    for await (const { path } of getFileStreamV2(this.#downloads, source, limits)) {
      const bytes = (await this.#files.readBytes(path)) as Bytes | undefined
      // Unchanged bytes keep their decoded picture.
      if (!bytes || (latest && areSame(latest, bytes))) continue
      latest = bytes
      this.#remote.set(source, bytes)
      yield bytes
    }
  }

  #inline(source: string): Bytes | null {
    if (!source.includes(inlineMark)) return null
    if (this.#decoded.has(source)) return this.#decoded.get(source)
    const bytes = getBase64(source)
    this.#decoded.set(source, bytes)
    return bytes
  }
}

export const targetIconsProvider = derive(
  ({ watch }) => new TargetIcons(watch(downloadCacheProvider), watch(deviceProvider).files),
  { keepAlive: true },
)

/** Downloads pictures before they are shown. Settles once every download has ended, even with a failure. */
export async function precacheTargetIcons(
  sources: readonly string[],
  read: Access['read'],
): Promise<void> {
  const links = [...new Set(sources)].filter((one) => isLink(one) && !one.includes(inlineMark))
  await Promise.all(links.map((link) => read(targetIconsProvider).precache(link)))
}

const inlineMark = 'base64,'
/** Far more than an icon needs. A hundred at this limit still leave room on the disk, and for other answers of the machine. */
const limits = { maxBodyBytes: 2 * 1024 * 1024 }

const isLink = (source: string) => /^https?:\/\//i.test(source)

const areSame = (one: Bytes, other: Bytes) =>
  one.length === other.length && one.every((byte, at) => byte === other[at])

function logIconFailure(verb: string, source: string, error: unknown): void {
  const shortened = source.length > 80 ? `${source.slice(0, 80)}…` : source
  logFailure(`Failed to ${verb} icon ${shortened}`, error, 'info')
}
