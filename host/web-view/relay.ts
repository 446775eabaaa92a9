/*
 * Fetches a website's documents for a view and answers the requests of the frame that shows them.
 * `load` follows redirects within the home and keeps the final answer in `#main`, from which
 * `answer` serves the frame's navigation; it has to come first, as a cross-site navigation without
 * a kept document is refused. Other requests are forwarded with the website's origin in place of
 * the view's. Both ways go through `#ask`, so they share one cookie jar and end when the view
 * closes.
 */
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { DeviceError } from '../../device/device-error.ts'
import type { Http, HttpAnswer, HttpRequest } from '../../device/http.ts'
import {
  type LoadedDocument,
  maxViewBodyBytes,
  type Visitor,
  type WantedDocument,
} from '../../device/web-views.ts'
import { collect, isRedirect, maxRedirects } from '../http/answer.ts'
import { httpFailure } from '../http/failure.ts'
import { CookieJar } from './cookie-jar.ts'
import { asMainDocument, framedHeaders, headerOf, isPage, type Origins } from './framed.ts'

/** Serves one website to the frame of one view. It is no open proxy: all its requests go to that website. */
export class Relay {
  readonly #http
  readonly #origins
  readonly #browser
  readonly #closed
  readonly #cookies = new CookieJar()
  /** The frame's document, fetched ahead, since an iframe doesn't report whether that failed. */
  #main: { path: string; answer: HttpAnswer } | undefined

  constructor(
    http: Http,
    origins: Origins,
    { userAgent, languages }: Visitor,
    closed: AbortSignal,
  ) {
    const home = URL.parse(origins.home)
    if (home?.protocol !== 'https:' || home.origin !== origins.home) throw notHome()
    this.#http = http
    this.#origins = origins
    this.#browser = { 'user-agent': userAgent, 'accept-language': languages.join(', ') }
    this.#closed = closed
  }

  async load(
    { url: first, html, form }: WantedDocument,
    signal: AbortSignal,
  ): Promise<LoadedDocument> {
    let url = new URL(first)
    if (!this.#isHome(url)) throw notHome()
    // Given HTML is kept as if the website had sent it, without a request.
    if (html !== undefined) {
      const headers = [['content-type', 'text/html; charset=utf-8']] as const
      return this.#keep(url, { status: 200, headers, body: Buffer.from(html) })
    }
    // With `<=` there is one request more than redirects allowed: the first one, then one for each
    // redirect.
    for (let redirects = 0; redirects <= maxRedirects; redirects++) {
      const headers = { accept: 'text/html,*/*;q=0.8', ...this.#browser }
      const posted = form && {
        method: 'POST',
        headers: { ...headers, 'content-type': form.contentType, origin: url.origin },
        body: form.body,
      }
      const answer = await this.#ask(url, posted ?? { headers }, signal)
      const target = redirectOf(url, answer)
      if (!target) return this.#keep(url, answer)
      // Nothing is kept here, so an earlier document stays in `#main`. The caller gets the outside
      // address and decides what to do with it.
      if (!this.#isHome(target)) return { status: answer.status, url: target.href, isPage: false }
      // After a 303, say, the next request is a GET without the form. After 307 or 308 the form is
      // posted again.
      if (answer.status < 307) form = undefined
      url = target
    }
    throw httpFailure('unknown', new Error('Too many redirects'))
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const { status, headers, body } = await this.#answerTo(request, response)
      response
        .writeHead(status, framedHeaders(headers, this.#origins, isForFrame(request)))
        .end(body)
    } catch {
      // The page's scripts are to see a network error.
      response.destroy()
    }
  }

  async #answerTo(request: IncomingMessage, response: ServerResponse): Promise<HttpAnswer> {
    const { method, url: path = '', headers } = request
    const { home, view } = this.#origins
    // This has to precede `isAllowed`, which would refuse the navigation as cross-site. The
    // document stays kept, so the frame can request it again.
    if (method === 'GET' && path === this.#main?.path && isForFrame(request))
      return this.#main.answer
    if (!path.startsWith('/') || !isAllowed(headers, view)) return bare(403)
    // Without the header this compares `NaN`, which is false, and the limit given to `collect`
    // applies instead.
    if (Number(headers['content-length']) > maxViewBodyBytes) return bare(413)

    // When the frame gives up, the request to the website is aborted too. After a finished answer
    // the abort has no effect.
    const left = new AbortController()
    response.on('close', () => left.abort())
    const url = new URL(home + path)
    const body = await collect(request, maxViewBodyBytes)
    const sent = { method, headers: this.#forwarded(headers), ...(body.length > 0 && { body }) }
    const answer = await this.#ask(url, sent, left.signal)
    const target = redirectOf(url, answer)
    // A `location` that is left here belongs to no redirect or couldn't be parsed, so the browser
    // doesn't get to see it.
    if (!target)
      return { ...answer, headers: answer.headers.filter(([name]) => name !== 'location') }
    if (!this.#isHome(target)) return bare(502)
    // The browser follows this itself and comes back to the view: `/a` at the home becomes `/a` at
    // the view.
    return { ...bare(answer.status), headers: [['location', view + pathOf(target)]] }
  }

  /**
   * Redirects aren't followed below this level, so that the callers can check the origin of each
   * target and the jar sees the cookies of each answer.
   */
  async #ask(url: URL, request: Partial<HttpRequest>, signal: AbortSignal): Promise<HttpAnswer> {
    const cookie = this.#cookies.headerFor(url)
    const answer = await this.#http.request(
      {
        ...request,
        url: url.origin + pathOf(url),
        headers: { ...request.headers, ...(cookie && { cookie }) },
        followRedirects: false,
        publicOnly: true,
        refusedFrom: 1000,
        maxBodyBytes: maxViewBodyBytes,
      },
      AbortSignal.any([signal, this.#closed]),
    )
    // Taken before the caller goes on, so that a cookie set by a redirect is sent with the request
    // that follows it.
    this.#cookies.take(url, answer.headers)
    return answer
  }

  #keep(url: URL, answer: HttpAnswer): LoadedDocument {
    if (!url.search) url.search = '' // With a bare "?" the frame would request another path.
    const loaded = { status: answer.status, url: url.href, isPage: isPage(answer.headers) }
    // An error or an empty 204 leaves the earlier document in place; the caller learns of it from
    // the status.
    if (answer.status < 400 && answer.status !== 204) {
      this.#main = { path: pathOf(url), answer: asMainDocument(answer, this.#origins) }
    }
    return loaded
  }

  /** The headers of the frame's request, with the website's own origin in place of the view's. */
  #forwarded(headers: IncomingHttpHeaders): Record<string, string> {
    const { home, view } = this.#origins
    // A referer of the view's `/chat` becomes the home's `/chat`.
    const entries = Object.entries(headers)
      .filter(([name]) => !ofThisHop.test(name))
      .map(([name, value]) => [name, String(value).replace(view, home)])
    return Object.fromEntries(entries)
  }

  #isHome({ protocol, origin }: URL): boolean {
    return protocol === 'https:' && origin === this.#origins.home
  }
}

/**
 * These concern the connection to the frame, or are set anew for the website, like the cookies.
 * Node gives header names in lower case, so the pattern needs no flag.
 */
const ofThisHop =
  /^(host|cookie|connection|keep-alive|upgrade|expect|te|trailer|transfer-encoding|content-length|accept-encoding|proxy-.*|sec-.*)$/

const notHome = () => new DeviceError('other', 'A view shows one https origin.', { code: 'origin' })
const pathOf = ({ pathname, search }: URL) => pathname + search
const bare = (status: number): HttpAnswer => ({ status, headers: [], body: new Uint8Array() })

/** Whether the answer will be shown as a document. Not every browser sends "sec-fetch-mode". */
function isForFrame({ headers }: IncomingMessage): boolean {
  const mode = headers['sec-fetch-mode']
  return mode ? mode === 'navigate' : (headers.accept?.startsWith('text/html') ?? false)
}

/** Refuses other origins, which must not use the view's cookies, and service workers, whose pages have no policy. */
function isAllowed(headers: IncomingHttpHeaders, view: string): boolean {
  // A missing header counts as the view's own, since browsers leave out `origin` on many requests.
  // A present `sec-fetch-site` of `none` is refused.
  const { origin = view, 'sec-fetch-site': site = 'same-origin' } = headers
  return origin === view && site === 'same-origin' && !('service-worker' in headers)
}

function redirectOf(from: URL, { status, headers }: HttpAnswer): URL | undefined {
  const location = isRedirect(status) && headerOf(headers, 'location')
  const target = location ? URL.parse(location, from) : null
  // A fragment in the redirect wins; otherwise that of the earlier address is kept, as browsers
  // do.
  if (target) target.hash ||= from.hash
  return target ?? undefined
}
