import type { HttpHeader } from '../../device/http.ts'
import { headerOf } from './framed.ts'

/** The cookies of one origin. A browser would keep none for a frame of another site. */
export class CookieJar {
  readonly #cookies = new Map<string, Cookie>()

  /** Stores the cookies that an answer sets. */
  take(url: URL, headers: readonly HttpHeader[]): void {
    // A cookie ends by the server's clock: this machine's may be wrong.
    const date = Date.parse(headerOf(headers, 'date') ?? '')
    const now = Number.isNaN(date) ? new Date().getTime() : date
    for (const [header, line] of headers) {
      const cookie = header === 'set-cookie' && readCookie(line, url, now)
      if (cookie) this.#cookies.set(`${cookie.name};${cookie.path}`, cookie)
    }
    for (const key of [...this.#cookies.keys()].slice(0, -maxCookies)) this.#cookies.delete(key)
  }

  /** Returns the `cookie` header for a request; an empty one when no cookie applies. */
  headerFor({ pathname }: URL): string {
    return [...this.#cookies.values()]
      .filter(({ path, endsAt }) => endsAt > performance.now() && isBelow(pathname, path))
      .sort((a, b) => b.path.length - a.path.length)
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ')
  }
}

interface Cookie {
  readonly name: string
  readonly value: string
  readonly path: string
  /** On the clock of `performance.now()`. */
  readonly endsAt: number
}

const maxCookies = 180

function readCookie(line: string, { pathname }: URL, now: number): Cookie | undefined {
  const [[name, value] = [], ...rest] = line.split(';').map((part) => {
    const [name = '', ...value] = part.split('=')
    return [name.trim(), value.join('=').trim()] as const
  })
  // Characters that a header can't contain would break every later request.
  if (!name || value === undefined || /[^ -~]/.test(name + value)) return undefined
  const attributes = new Map(rest.map(([name, value]) => [name.toLowerCase(), value]))
  const path = attributes.get('path')
  const lifetime = [
    Number.parseInt(attributes.get('max-age') ?? '', 10) * 1000,
    Date.parse(attributes.get('expires') ?? '') - now,
  ].find((time) => !Number.isNaN(time))
  return {
    name,
    value,
    path: path?.startsWith('/') ? path : pathname.replace(/\/[^/]*$/, '') || '/',
    endsAt: performance.now() + (lifetime ?? Infinity),
  }
}

const isBelow = (pathname: string, path: string) =>
  `${pathname}/`.startsWith(path.endsWith('/') ? path : `${path}/`)
