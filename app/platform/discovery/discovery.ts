/*
 * Keeps the origins of the API current from signed documents that several sources may offer.
 * `refresh` starts from the cached document, asks the sources in pairs and stores a newer result,
 * while `loadCached` needs no network. Cached and downloaded texts pass through the same `#read`,
 * which compares them with a floor in the key store. That floor outlives the file, so losing the
 * cache doesn't let an older document return.
 */
import type { Device } from '../../../device/device.ts'
import { dateTime } from '../../common/date-time.ts'
import { toSha256 } from '../../common/encodings/to-sha256.ts'
import { logFailure } from '../../common/log/log.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import type { PlatformConfig } from '../config/config.ts'
import { isVersion, maxDocumentBytes, parseObject, strictUtf8 } from '../config/published-json.ts'
import { type Issue, RollbackFloor } from '../config/rollback-floor.ts'
import { platformUris } from '../config/uris.ts'
import { isOverByBothClocks } from '../service-clock.ts'
import { openPlatformDiscovery } from './envelope.ts'

/** The API's origins from the newest discovery document. */
export interface PlatformDiscoverySnapshot extends Issue {
  readonly origins: readonly string[]
  readonly expiresAt: Date
}

/** The last discovery document has expired or was lost. Only a newer one can replace it. */
export class PlatformDiscoveryUnavailableException extends Error {
  override readonly name = 'PlatformDiscoveryUnavailableException'

  constructor(cause?: unknown) {
    super('Trusted platform discovery requires a refresh', { cause })
  }
}

/**
 * The limit for all sources together. Two pairs that both run into the download timeout use it up:
 * 2 × 6000.
 */
const refreshTimeoutMs = 12_000
const downloadTimeoutMs = 6000

interface Discovered {
  readonly snapshot: PlatformDiscoverySnapshot
  /** The document's text, if it is a new one. */
  readonly text?: string
}

/** Finds the API's current origins, so that the service can move without an update of the app. */
export class PlatformDiscovery {
  readonly #files
  readonly #http
  readonly #config
  readonly #cachePath
  readonly #floor
  /**
   * Serves for the whole life of the object: downloads started after `close` get a signal that is
   * already aborted.
   */
  readonly #closing = new AbortController()
  readonly #refreshing = new SharedTask<PlatformDiscoverySnapshot | undefined>()

  constructor({ files, http, keys }: Device, appPath: AppPath, config: PlatformConfig) {
    const { platformId } = config
    this.#files = files
    this.#http = http
    this.#config = config
    this.#cachePath = `${appPath.platformDiscoveryPath}/platform-discovery-${toSha256(platformId)}.json`
    this.#floor = new RollbackFloor(keys, `torvane.discovery.v1.${platformId}`)
  }

  /** The stored discovery document, while it is valid; undefined when there never was one. */
  async loadCached(): Promise<PlatformDiscoverySnapshot | undefined> {
    const text = await this.#files.readText(this.#cachePath)
    if (text === undefined && !(await this.#floor.isSet())) return undefined
    try {
      // A set floor shows that a document was accepted once, so its loss is reported like an
      // invalid one.
      if (text === undefined) throw new Error('The document is gone')
      const snapshot = await this.#read(text)
      // Writes nothing if the floor is already there. It catches up when an earlier run stored the
      // file but ended before raising the floor.
      await this.#floor.raise(snapshot)
      return snapshot
    } catch (error) {
      throw new PlatformDiscoveryUnavailableException(error)
    }
  }

  /** Downloads from all sources. Without a newer document, the known one stays in use. */
  refresh(): Promise<PlatformDiscoverySnapshot | undefined> {
    return this.#refreshing.run(() => this.#refresh())
  }

  /** Aborts all downloads. */
  close(): void {
    this.#closing.abort()
  }

  async #refresh(): Promise<PlatformDiscoverySnapshot | undefined> {
    // A lost or expired document is what a refresh can replace, so that case continues without
    // one. A failure to read the file still throws.
    const cached = await this.loadCached().catch((error) => {
      if (error instanceof PlatformDiscoveryUnavailableException) return undefined
      throw error
    })
    const newest = await this.#findNewest(cached && { snapshot: cached })
    if (!newest) {
      // Undefined is kept for the case that discovery isn't in use: no sources, and no document
      // ever accepted.
      const hasSources = this.#config.discoverySources.length > 0
      if (hasSources || (await this.#floor.isSet()))
        throw new PlatformDiscoveryUnavailableException()
      return undefined
    }
    const { snapshot, text } = newest
    // Checked again, because the downloads may have taken seconds since the document was read.
    if (isOverByBothClocks(snapshot.expiresAt)) throw new PlatformDiscoveryUnavailableException()
    if (text !== undefined) {
      // The file comes before the floor. If the floor were raised first and the write then failed,
      // the old file would be below it and be refused.
      await this.#files.writeAtomically(this.#cachePath, text)
      await this.#floor.raise(snapshot)
    }
    return snapshot
  }

  /** Tries two sources at a time until the timeout. */
  async #findNewest(known: Discovered | undefined): Promise<Discovered | undefined> {
    // This clock is monotonic, so changes to the system time don't move the deadline.
    const end = performance.now() + refreshTimeoutMs
    const sources = this.#config.discoverySources
    let newest = known
    for (let at = 0; at < sources.length; at += 2) {
      const remaining = end - performance.now()
      if (remaining <= 0) break
      const pair = sources.slice(at, at + 2)
      // `#discover` turns its failures into undefined, so one bad source can't reject the pair.
      for (const found of await Promise.all(pair.map((url) => this.#discover(url, remaining)))) {
        if (!found) continue
        const { version, digest } = found.snapshot
        // With an equal version and digest the earlier find stays, so a cached document isn't
        // written again.
        if (!newest || version > newest.snapshot.version) newest = found
        else if (version === newest.snapshot.version && digest !== newest.snapshot.digest) {
          // Nothing tells which of two documents with the same version is right, so the whole
          // refresh fails without asking further sources.
          throw new PlatformDiscoveryUnavailableException(new Error(`Version ${version} differs`))
        }
      }
    }
    return newest
  }

  /** Undefined when the source has no valid document. */
  async #discover(url: string, remaining: number): Promise<Discovered | undefined> {
    const request = {
      url,
      headers: { accept: 'application/json' },
      followRedirects: false,
      connectTimeout: 2000,
      timeout: Math.min(remaining, downloadTimeoutMs),
      maxBodyBytes: maxDocumentBytes,
    }
    try {
      const { status, body } = await this.#http.request(request, this.#closing.signal)
      // Redirects aren't followed, so a 301 ends here, as does a partial 206.
      if (status !== 200) throw new SyntaxError('Invalid discovery response')
      const text = strictUtf8.decode(body)
      return { snapshot: await this.#read(text), text }
    } catch (error) {
      logFailure(`Discovery by ${url} failed`, error, 'debug')
      return undefined
    }
  }

  /**
   * Only asks the floor. Raising it is left to the callers, so a candidate that isn't chosen has
   * no lasting effect.
   */
  async #read(text: string): Promise<PlatformDiscoverySnapshot> {
    const payload = await openPlatformDiscovery(text, this.#config)
    const { platform_id, version, expires_at, api_origins } = parseObject(
      strictUtf8.decode(payload),
    )
    if (platform_id !== this.#config.platformId || !isVersion(version)) {
      throw new SyntaxError('The document is for another platform')
    }
    const expiresAt = dateTime.fromJson(expires_at ?? null)
    if (isOverByBothClocks(expiresAt)) throw new SyntaxError('The document has expired')
    const origins = platformUris(api_origins ?? null, true)
    if (origins.length === 0) throw new SyntaxError('Discovery has no API origins')
    // The digest covers the opened payload, not the text around it, so the same content encrypted
    // anew remains the same issue.
    const snapshot = { origins, version, expiresAt, digest: toSha256(payload) }
    if (await this.#floor.allows(snapshot)) return snapshot
    throw new SyntaxError('A newer document was accepted before')
  }
}
