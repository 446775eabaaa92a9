import type { Device } from '../../device/device.ts'
import { DeviceError } from '../../device/device-error.ts'
import type { HttpHead, HttpRequest } from '../../device/http.ts'
import { logFailure } from '../common/log/log.ts'
import { isObject, type JsonObject, parseJson, stringifyJson } from '../common/records/json.ts'
import { unlessAborted } from '../common/tasks/unless-aborted.ts'
import { endsSession } from './api-exception.ts'
import { apiPathPrefix } from './config/config.ts'
import { type PlatformEndpoints, PlatformEndpointsUnavailable } from './discovery/endpoints.ts'

export interface PlatformRequest {
  /** Sent by POST, as JSON. Without any, the request is a GET. */
  readonly data?: JsonObject
  readonly query?: Readonly<Record<string, string>>
  readonly headers?: Readonly<Record<string, string>>
  /** Of the person who asks; missing for a guest. */
  readonly session?: string | null
  readonly signal?: AbortSignal
}

export interface PlatformAnswer extends HttpHead {
  /** What the service says about the request. Missing in a download that succeeded, and when something else refused. */
  readonly envelope: JsonObject | undefined
}

// In milliseconds.
const longestConnecting = 4000
const longestProbe = 4000
const longestGet = 8000
const longestPost = 30_000
const longestDownload = 180_000

/**
 * Carries requests to whichever origin of the service answers. What only asks goes from one to the next until there is
 * a sound answer; what changes something is sent once.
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

  /** A path that begins with a slash is taken as it is; any other is an operation of the API. */
  ask(path: string, request: PlatformRequest): Promise<PlatformAnswer> {
    return this.#exchange(path, request, 12_000, async (sent, signal) => {
      const { body, ...head } = await this.#device.http.request(sent, signal)
      const envelope = readEnvelope(new TextDecoder().decode(body))
      return { ...head, envelope, isWellFormed: envelope !== undefined }
    })
  }

  /** Writes the body of the answer over the file, whatever it is. */
  download(path: string, file: string, request: PlatformRequest): Promise<PlatformAnswer> {
    return this.#exchange(path, request, 20_000, async ({ timeout, ...sent }, signal) => {
      const { http, files } = this.#device
      // A slow connection is no fault of the origin: as long as something arrives, it is well.
      const patient = { ...sent, timeout: longestDownload, longestSilence: timeout }
      const head = await http.download(patient, file, signal)
      const isPage = head.headers
        .find(([name]) => name === 'content-type')?.[1]
        .includes('text/html')
      const refusal = head.status === 200 ? undefined : await files.readStart(file, 65_536)
      return { ...head, envelope: readEnvelope(refusal), isWellFormed: !isPage }
    })
  }

  /** The budget is for all attempts together, in milliseconds. */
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
      const timeout = isPost ? longestPost : Math.min(remaining, longestGet)
      const isLast = () => isPost || performance.now() >= end
      try {
        const answer = await send({ ...toHttp(origin, path, request), timeout }, signal)
        if (isSound(answer, request)) {
          endpoints.succeeded(origin)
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

  /** Gives each origin that is worth a try, once. When there is none left, the service may have moved meanwhile. */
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
    const request = { ...toHttp(origin, 'client/health', {}), timeout: longestProbe }
    try {
      const { status, body } = await this.#device.http.request(request)
      const data = readEnvelope(new TextDecoder().decode(body))?.data
      return (
        status === 200 &&
        isObject(data) &&
        data.status === 'ok' &&
        data.platform_id === this.#platformId
      )
    } catch (error) {
      logFailure(`${origin} is not well`, error, 'debug')
      return false
    }
  }
}

interface Attempt extends PlatformAnswer {
  /** Whether it has the form of an answer of the service. */
  readonly isWellFormed: boolean
}

/** Whether the service itself has answered, and not something that stands in front of it or in its place. */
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
    connectTimeout: longestConnecting,
  }
}

const anyStatus = 1000

/** Nothing for what is not of the service. */
function readEnvelope(text = ''): JsonObject | undefined {
  try {
    const json = parseJson(text)
    return isObject(json) ? json : undefined
  } catch {
    return undefined
  }
}
