import type { ClientRequest, IncomingMessage } from 'node:http'
import { DeviceError } from '../../device/device-error.ts'
import type { Http, HttpAnswer, HttpHead, HttpRequest } from '../../device/http.ts'
import type { AllowedPaths } from '../storage/allowed-paths.ts'
import { replaceFile } from '../storage/replace-file.ts'
import {
  collect,
  headersOf,
  isRedirect,
  limitBody,
  maxRedirects,
  readBody,
  toText,
} from './answer.ts'
import { type AgentRequest, HttpConnections, type LocalOrigins } from './connections.ts'
import { httpFailure } from './failure.ts'
import { request as startRequest } from './node-http.ts'
import { authenticationOf, isWebUrl } from './web-address.ts'

export interface HttpOptions {
  paths: AllowedPaths
  /** Hosts that this machine serves, by name. */
  localOrigins: LocalOrigins
  cleanUp: AsyncDisposableStack
}

export function createHttp({ paths, localOrigins, cleanUp }: HttpOptions): Http {
  const keptConnections = new HttpConnections(localOrigins, {
    keepAlive: true,
    timeout: keepAliveMs,
  })
  const freshConnections = new HttpConnections(localOrigins, {})
  cleanUp.defer(() => {
    keptConnections.destroy()
    freshConnections.destroy()
  })

  /** Sends a request and follows its redirects. `take` receives the final answer, unless its status is a failure. */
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
    let redirects = followRedirects && method === 'GET' ? maxRedirects : 0
    let sent: ClientRequest | undefined
    try {
      for (;;) {
        headers = { ...headers, ...authenticationOf(url) }
        sent = start({ ...request, method, headers }, url, signal)
        sent.setTimeout(request.idleTimeoutMs ?? defaultIdleTimeoutMs, () => late.abort())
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
    const options: AgentRequest = {
      method,
      path: url.pathname + url.search,
      headers: { 'accept-encoding': 'gzip', ...headers, host: url.host },
      // A keep-alive connection may have just been closed by the server, and only a GET can safely be sent again.
      agent: method === 'GET' ? keptConnections : freshConnections,
      signal,
      connection: { ...request, url, signal },
    }
    return startRequest(options).end(body)
  }

  return {
    async request(request, signal) {
      let body = new Uint8Array()
      const take = async (response: IncomingMessage) => {
        body = await collect(readBody(response), request.maxBodyBytes)
      }
      return { ...(await exchange(request, take, signal)), body } satisfies HttpAnswer
    },
    async download(request, path, signal, onProgress) {
      const file = paths.find(path)
      const take = (response: IncomingMessage) =>
        replaceFile(file, limitBody(readBody(response, onProgress), request.maxBodyBytes))
      return await exchange(request, take, signal)
    },
  }
}

/** How long an idle connection is kept open. */
const keepAliveMs = 15_000
const defaultIdleTimeoutMs = 60_000

function toWebAddress(text: string): URL {
  const url = URL.parse(text)
  if (isWebUrl(url)) return url
  throw httpFailure('unknown', new Error('Not an address of the web'))
}

/** Returns undefined when a keep-alive connection turned out to be closed, and the request has to be sent again. */
async function answerTo(
  sent: ClientRequest,
  signal: AbortSignal,
): Promise<IncomingMessage | undefined> {
  const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>()
  sent.on('response', resolve)
  sent.on('error', reject)
  // There is no `error` event when the server switches to another protocol.
  sent.on('close', () => reject(new Error('The server gave no answer')))
  try {
    const response = await promise
    // Else a body without a length would seem complete when the connection breaks.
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
  return isWebUrl(target) ? target : undefined
}

function withoutCredentials(headers: HttpRequest['headers'] = {}): HttpRequest['headers'] {
  const isCredential = (name: string) => /^(authorization|cookie)$/i.test(name)
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !isCredential(name)))
}
