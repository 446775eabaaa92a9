import type { HttpAnswer, HttpHeader } from '../../device/http.ts'
import { pageScript } from './page-script.ts'

// Rewrites a website's answers for the frame that shows them.

export interface Origins {
  /** The origin of the website. */
  readonly home: string
  /** The origin that stands for the website on this machine. */
  readonly view: string
  /** The origin of the app's page, which has the frame. */
  readonly app: string
}

/** Keeps the website's headers that describe the content, and replaces all others by our own policy. */
export function framedHeaders(
  headers: readonly HttpHeader[],
  { app }: Origins,
  isDocument: boolean,
): Record<string, string> {
  const policy = [
    // Without a port, `https://*` and `wss://*` allow port 443 only.
    "default-src 'self' https://* wss://* data: blob: 'unsafe-inline' 'unsafe-eval'",
    "form-action 'self' https://*",
    "object-src 'none'",
    // Else a page from this machine would be allowed to access port 443 here, and the local network.
    'treat-as-public-address',
    `frame-ancestors ${app} 'self'`,
    // An SVG can have scripts too, and ours would not run before them.
    ...(isDocument && !isPage(headers) ? ['sandbox'] : []),
  ]
  return {
    ...Object.fromEntries(headers.filter(([name]) => passedOn.test(name))),
    'content-security-policy': policy.join('; '),
    // Stops what a content policy can't: WebRTC and preconnections. Only newer browsers know this header.
    'connection-allowlist': '(response-origin "https://*" "wss://*"); webrtc=block',
    'referrer-policy': 'same-origin',
    'cache-control': 'no-store',
  }
}

const passedOn = /^(content-(type|language|range)|accept-ranges|retry-after|location)$/

/** Puts our script at the start of an HTML page, and turns its links to its own origin into links to the view. */
export function asMainDocument(answer: HttpAnswer, { home, view, app }: Origins): HttpAnswer {
  if (!isPage(answer.headers)) return answer
  const html = decode(answer).replace(
    /(\s(?:src|href|action|poster)\s*=\s*["']?)(https:\/\/[^\s/?#"'>]+)/gi,
    (whole, before: string, origin: string) => (origin === home ? before + view : whole),
  )
  // The website's own content policy follows our script, without the directives that only a header can have.
  const policies = answer.headers
    .filter(([name]) => name === 'content-security-policy')
    .map(([, policy]) =>
      policy.replace(/(?<=^|;)\s*(frame-ancestors|sandbox|report-uri)\b[^;]*/gi, ''),
    )
    .map((policy) => policy.replaceAll(home, `${view} ${home}`).replaceAll('"', '&quot;'))
    .map((policy) => `<meta http-equiv="content-security-policy" content="${policy}">`)
  const start = [
    /<!doctype html/i.test(html.slice(0, 1024)) ? '<!doctype html>' : '',
    `<script>(${pageScript.toString()})(${JSON.stringify({ home, app })})</script>`,
    ...policies,
  ]
  return {
    status: 200,
    headers: [['content-type', 'text/html; charset=utf-8']],
    body: Buffer.from(start.join('') + html),
  }
}

export const isPage = (headers: readonly HttpHeader[]): boolean =>
  /^text\/html\s*(;|$)/i.test(headerOf(headers, 'content-type') ?? 'text/html')

export const headerOf = (headers: readonly HttpHeader[], wanted: string): string | undefined =>
  headers.findLast(([name]) => name === wanted)?.[1]

function decode({ headers, body }: HttpAnswer): string {
  const told = `${headerOf(headers, 'content-type')} ${Buffer.from(body.subarray(0, 1024)).toString('latin1')}`
  try {
    return new TextDecoder(/charset\s*=\s*["']?([\w-]+)/i.exec(told)?.[1]).decode(body)
  } catch {
    return new TextDecoder().decode(body) // An unknown encoding is read as UTF-8.
  }
}
