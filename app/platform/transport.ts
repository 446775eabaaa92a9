import type { Device } from '../../device/device.ts'
import { DeviceError } from '../../device/device-error.ts'
import type { HttpHead, HttpRequest } from '../../device/http.ts'
import { logFailure } from '../common/log/log.ts'
import { isObject, type JsonObject, parseJson, stringifyJson } from '../common/records/json.ts'
import { unlessAborted } from '../common/tasks/unless-aborted.ts'
import { endsSession } from './api-exception.ts'
import { apiPathPrefix } from './config/config.ts'
import { type PlatformEndpoints, PlatformEndpointsUnavailable } from './discovery/endpoints.ts'
import { setServiceClock } from './service-clock.ts'

export interface PlatformRequest {
  /** The JSON body of a POST. Without it, the request is a GET. */
  readonly data?: JsonObject
  readonly query?: Readonly<Record<string, string>>
  readonly headers?: Readonly<Record<string, string>>
  /** The session token; missing for a guest. */
  readonly session?: string | null
  readonly signal?: AbortSignal
}

export interface PlatformAnswer extends HttpHead {
  /** The JSON of the answer. Undefined for a successful download, and for an answer that is not the service's. */
  readonly envelope: JsonObject | undefined
}

const connectTimeoutMs = 4000
const probeTimeoutMs = 4000
const getTimeoutMs = 8000
const postTimeoutMs = 30_000
const downloadTimeoutMs = 180_000

/**
 * Sends requests to the service's origins. A GET is repeated at the next origin until one gives a valid answer. A POST
 * may change something, and is sent once.
 */
export class PlatformTransport {
  readonly endpoints
  readonly #device
  readonly #platformId
  readonly #closing = new AbortController()

  constructor(
    device: Pick<Device, 'http' | 'files'>,
    endpoints: PlatformEndpoints,
    platformId: string,
  ) {
    this.#device = device
    this.endpoints = endpoints
    this.#platformId = platformId
  }

  close(): void {
    this.endpoints.close()
    this.#closing.abort()
  }

  /** A path with a leading slash is absolute; any other is below the API's prefix. */
  ask(path: string, request: PlatformRequest): Promise<PlatformAnswer> {
    return this.#exchange(path, request, 12_000, async (sent, signal) => {
      const { body, ...head } = await this.#device.http.request(sent, signal)
      const envelope = readEnvelope(new TextDecoder().decode(body))
      return { ...head, envelope, isWellFormed: envelope !== undefined }
    })
  }

  /** Writes the answer's body to the file, whatever its format. */
  download(path: string, file: string, request: PlatformRequest): Promise<PlatformAnswer> {
    return this.#exchange(path, request, 20_000, async ({ timeout, ...sent }, signal) => {
      const { http, files } = this.#device
      // A slow download doesn't count against the origin, as long as data arrives.
      const patient = { ...sent, timeout: downloadTimeoutMs, idleTimeoutMs: timeout }
      const head = await http.download(patient, file, signal)
      const isPage = head.headers
        .find(([name]) => name === 'content-type')?.[1]
        .includes('text/html')
      const refusal = head.status === 200 ? undefined : await files.readStart(file, 65_536)
      return { ...head, envelope: readEnvelope(refusal), isWellFormed: !isPage }
    })
  }

  /** `budget` is the timeout for all attempts together. */
  async #exchange(
    path: string,
    request: PlatformRequest,
    budget: number,
    send: (request: HttpRequest, signal: AbortSignal) => Promise<Attempt>,
  ): Promise<PlatformAnswer> {
    const { endpoints } = this
    const isPost = request.data !== undefined
    const signals = [this.#closing.signal, ...(request.signal ? [request.signal] : [])]
    const signal = AbortSignal.any(signals)
    await unlessAborted(signal, endpoints.prepare())
    const end = performance.now() + budget
    for await (const origin of this.#originsFor(isPost, signal)) {
      const remaining = end - performance.now()
      if (!isPost && remaining <= 0) break
      const timeout = isPost ? postTimeoutMs : Math.min(remaining, getTimeoutMs)
      const isLast = () => isPost || performance.now() >= end
      const sentAt = performance.now()
      try {
        const answer = await send({ ...toHttp(origin, path, request), timeout }, signal)
        if (isSound(answer, request)) {
          endpoints.succeeded(origin)
          // Asks again at once if the clock would leap, so that this answer is judged by the right time.
          if (!readClock(answer, sentAt)) await unlessAborted(signal, this.#isWell(origin))
          return answer
        }
        endpoints.markFailed(origin)
        if (isLast() && answer.status !== 200) return answer
      } catch (error) {
        if (!(error instanceof DeviceError) || error.kind !== 'http') throw error
        endpoints.markFailed(origin)
        if (isLast()) throw error
      }
      if (isLast()) break
    }
    throw new PlatformEndpointsUnavailable()
  }

  /** Yields each origin to try, once. After the last one, runs discovery and yields new ones. */
  async *#originsFor(isPost: boolean, signal: AbortSignal): AsyncGenerator<string, void> {
    const { endpoints } = this
    const tried = new Set<string>()
    let hasRefreshed = false
    for (;;) {
      const [best] = endpoints.candidates(tried)
      if (best === undefined) {
        if (hasRefreshed || !(await unlessAborted(signal, endpoints.refresh()))) return
        hasRefreshed = true
        continue
      }
      const origin = isPost ? await unlessAborted(signal, endpoints.select(this.#isWell)) : best
      await unlessAborted(signal, endpoints.prepare())
      if (!endpoints.origins.includes(origin)) continue
      tried.add(origin)
      yield origin
    }
  }

  readonly #isWell = async (origin: string): Promise<boolean> => {
    const request = { ...toHttp(origin, 'client/health', {}), timeout: probeTimeoutMs }
    const sentAt = performance.now()
    try {
      const { body, ...head } = await this.#device.http.request(request)
      const data = readEnvelope(new TextDecoder().decode(body))?.data
      const isWell =
        head.status === 200 &&
        isObject(data) &&
        data.status === 'ok' &&
        data.platform_id === this.#platformId
      if (isWell) readClock(head, sentAt)
      return isWell
    } catch (error) {
      logFailure(`${origin} is not well`, error, 'debug')
      return false
    }
  }
}

/** Returns false while the service's clock is in doubt. */
const readClock = ({ headers }: HttpHead, sentAt: number): boolean =>
  setServiceClock(headers.find(([name]) => name === 'date')?.[1], sentAt)

interface Attempt extends PlatformAnswer {
  /** Whether the answer is the service's JSON envelope. */
  readonly isWellFormed: boolean
}

/** Whether the service itself has answered, not a gateway, captive portal or censor. */
function isSound(
  { status, envelope, isWellFormed }: Attempt,
  { session }: PlatformRequest,
): boolean {
  if ([502, 503, 504].includes(status)) return false
  return isWellFormed && !(session && status === 401 && !endsSession(envelope))
}

function toHttp(origin: string, path: string, request: PlatformRequest): HttpRequest {
  const { data, query, headers, session } = request
  const url = new URL(origin + (path.startsWith('/') ? '' : apiPathPrefix) + path)
  if (query) url.search = String(new URLSearchParams(query))
  return {
    url: url.href,
    method: data ? 'POST' : 'GET',
    headers: {
      ...headers,
      accept: 'application/json',
      ...(data && { 'content-type': 'application/json' }),
      ...(session && { authorization: session }),
    },
    body: data && stringifyJson(data),
    followRedirects: false,
    refusedFrom: anyStatus,
    connectTimeout: connectTimeoutMs,
  }
}

const anyStatus = 1000

/** Parses the answer's JSON envelope; undefined for any other body. */
function readEnvelope(text = ''): JsonObject | undefined {
  try {
    const json = parseJson(text)
    return isObject(json) ? json : undefined
  } catch {
    return undefined
  }
}
