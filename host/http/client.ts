import type { ClientRequest, IncomingMessage } from 'node:http'
import { DeviceError } from '../../device/device-error.ts'
import type { Http, HttpAnswer, HttpHead, HttpRequest } from '../../device/http.ts'
import type { Places } from '../storage/places.ts'
import { replaceFile } from '../storage/replace-file.ts'
import {
  collect,
  headersOf,
  isRedirect,
  limited,
  mostRedirects,
  readBody,
  toText,
} from './answer.ts'
import { HttpConnections, type LocalOrigins, type RequestWithWay } from './connections.ts'
import { httpFailure } from './failure.ts'
import { request as startRequest } from './node-http.ts'
import { authenticationOf, isOfWeb } from './web-address.ts'

export interface HttpOptions {
  places: Places
  /** By their host names. */
  localOrigins: LocalOrigins
  cleanUp: AsyncDisposableStack
}

export function createHttp({ places, localOrigins, cleanUp }: HttpOptions): Http {
  const keptConnections = new HttpConnections(localOrigins, { keepAlive: true, timeout: keptFor })
  const freshConnections = new HttpConnections(localOrigins, {})
  cleanUp.defer(() => {
    keptConnections.destroy()
    freshConnections.destroy()
  })

  /** Sends a request and follows where it leads. `take` is given the answer that is wanted. */
  async function exchange(
    request: HttpRequest,
    take: (response: IncomingMessage) => Promise<void>,
    caller = new AbortController().signal,
  ): Promise<HttpHead> {
    const { method = 'GET', followRedirects = true, refusedFrom = 300, timeout } = request
    let url = toWebAddress(request.url)
    const late = new AbortController()
    const timer = timeout === undefined ? undefined : setTimeout(() => late.abort(), timeout)
    const signal = AbortSignal.any([caller, late.signal])
    let { headers } = request
    let redirects = followRedirects && method === 'GET' ? mostRedirects : 0
    let sent: ClientRequest | undefined
    try {
      for (;;) {
        headers = { ...headers, ...authenticationOf(url) }
        sent = start({ ...request, method, headers }, url, signal)
        sent.setTimeout(request.longestSilence ?? usualLongestSilence, () => late.abort())
        const response = await answerTo(sent, signal)
        if (!response) continue
        const target = redirects-- > 0 ? redirectTarget(url, response) : undefined
        const { statusCode: status = 0 } = response
        if (!target && status < refusedFrom) {
          await take(response)
          return { status, headers: headersOf(response) }
        }
        response.destroy()
        if (!target) {
          throw httpFailure('bad-response', new Error(`The server answered ${status}`), { status })
        }
        if (target.origin !== url.origin) headers = withoutCredentials(headers)
        url = target
      }
    } catch (error) {
      if (caller.aborted) throw new DeviceError('cancelled', 'Cancelled')
      if (late.signal.aborted) throw httpFailure(`${phaseOf(sent)}-timeout`)
      throw error
    } finally {
      clearTimeout(timer)
    }
  }

  function start(request: HttpRequest, url: URL, signal: AbortSignal): ClientRequest {
    const { method, headers, body } = request
    const options: RequestWithWay = {
      method,
      path: url.pathname + url.search,
      headers: { 'accept-encoding': 'gzip', ...headers, host: url.host },
      // A kept connection may have just been closed: that is no way for what must not be sent twice.
      agent: method === 'GET' ? keptConnections : freshConnections,
      signal,
      way: { ...request, url, signal },
    }
    return startRequest(options).end(body)
  }

  return {
    async request(request, signal) {
      let body = new Uint8Array()
      const take = async (response: IncomingMessage) => {
        body = await collect(readBody(response), request.longestBody)
      }
      return { ...(await exchange(request, take, signal)), body } satisfies HttpAnswer
    },
    async download(request, path, signal, onProgress) {
      const file = places.find(path)
      const take = (response: IncomingMessage) =>
        replaceFile(file, limited(readBody(response, onProgress), request.longestBody))
      return await exchange(request, take, signal)
    },
  }
}

/** In milliseconds; without a request. */
const keptFor = 15_000
/** In milliseconds. */
const usualLongestSilence = 60_000

function toWebAddress(text: string): URL {
  const url = URL.parse(text)
  if (isOfWeb(url)) return url
  throw httpFailure('unknown', new Error('Not an address of the web'))
}

/** Nothing when a kept connection turned out to be closed; another one will do. */
async function answerTo(
  sent: ClientRequest,
  signal: AbortSignal,
): Promise<IncomingMessage | undefined> {
  const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>()
  sent.on('response', resolve)
  sent.on('error', reject)
  // There is no error when the server asks for another protocol.
  sent.on('close', () => reject(new Error('The server gave no answer')))
  try {
    const response = await promise
    // A body without a length would seem to be complete.
    sent.on('error', (error) => response.destroy(error))
    return response
  } catch (error) {
    if (sent.reusedSocket && !signal.aborted) return undefined
    throw httpFailure('connection', error)
  }
}

function phaseOf(sent: ClientRequest | undefined) {
  if (!sent?.socket) return 'connect'
  return sent.writableFinished ? 'receive' : 'send'
}

function redirectTarget(from: URL, { statusCode = 0, headers }: IncomingMessage): URL | undefined {
  if (!isRedirect(statusCode) || !headers.location) return undefined
  const target = URL.parse(toText(headers.location), from)
  return isOfWeb(target) ? target : undefined
}

function withoutCredentials(headers: HttpRequest['headers'] = {}): HttpRequest['headers'] {
  const isCredential = (name: string) => /^(authorization|cookie)$/i.test(name)
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !isCredential(name)))
}
