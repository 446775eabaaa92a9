import type { IncomingMessage, ServerResponse } from 'node:http'
import { readBody, toRefusal } from '../http/exchange.ts'
import { Refusal } from '../programme.ts'
import { page } from './frame.ts'
import { Html, html } from './html.ts'

/**
 * Returns what a browser is shown, or throws a `Refusal`. It has the addresses of a real site: those in "href",
 * "action" and "src", and that of a `Redirect`, are turned into what the visitor can reach.
 */
export type Page = (visit: Visit) => Html | Redirect | Resource

export interface Visit {
  /** The URL on the played host, not the loopback one. */
  readonly address: URL
  readonly query: URLSearchParams
  /** The fields of the posted form. */
  readonly form: Form
}

export type Form = Readonly<Record<string, string>>

export class Redirect {
  readonly to: string

  constructor(to: string) {
    this.to = to
  }
}

/** A picture, or an answer to the script of a page. */
export interface Resource {
  readonly type: string
  readonly content: string | Uint8Array
}

/** Pages by their method and path, and how they are run. */
export interface Site {
  readonly pages: ReadonlyMap<string, Page>
  run<Result>(change: () => Result): Promise<Result>
}

/** The URL of a request, and how its visitor reaches others. */
interface Way {
  readonly address: URL
  /** Turns the URL of a played host into one that this visitor can open. */
  readonly link: (to: URL) => string
}

/** Answers a request for a page, whatever goes wrong. */
export async function answerVisit(
  site: Site,
  { address, link }: Way,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const reach = (to: string) => link(new URL(to, address))
  const send = (status: number, { type, content }: Resource) =>
    void response.writeHead(status, { ...headers, 'content-type': type }).end(content)
  const show = (status: number, { text }: Html) => {
    // Only the origin and the first slash are replaced, which contain nothing that HTML escapes.
    const content = text.replace(/(?<=\s(?:href|action|src)=")(https:\/\/[\w.-]+)?\/(?!\/)/g, reach)
    send(status, { type: 'text/html; charset=utf-8', content })
  }
  try {
    const visited = site.pages.get(`${request.method} ${address.pathname}`)
    if (!visited) throw new Refusal(404, 'NOT_FOUND', 'There is no such page.')
    const posted = request.method === 'POST' ? await readBody(request) : ''
    const form = Object.fromEntries(new URLSearchParams(posted))
    const shown = await site.run(() => visited({ address, query: address.searchParams, form }))
    if (shown instanceof Html) show(200, shown)
    else if (shown instanceof Redirect) response.writeHead(303, { location: reach(shown.to) }).end()
    else send(200, shown)
  } catch (error) {
    const { status, message } = toRefusal(error)
    show(status, page('That did not work', html`<p role="alert">${message}</p>`))
  }
}

const headers = {
  'content-security-policy':
    "default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'; img-src 'self' data: blob:; connect-src 'self'; base-uri 'none'; frame-ancestors 'none'",
  // The page's URL contains a secret.
  'referrer-policy': 'no-referrer',
  'x-content-type-options': 'nosniff',
  'cache-control': 'no-store',
}
