import type { HttpAnswer, HttpHeader } from '../../device/http.ts'
import { pageScript } from './page-script.ts'

// What becomes of a website's answer on its way into a frame.

export interface Origins {
  /** Of the website. */
  readonly home: string
  /** Stands for it on this machine. */
  readonly view: string
  /** Of the page that has the frame. */
  readonly app: string
}

/** Those of the website that describe the content, and our own rules in place of all others. */
export function framedHeaders(
  headers: readonly HttpHeader[],
  { app }: Origins,
  isDocument: boolean,
): Record<string, string> {
  const policy = [
    // Without a port these allow the usual one only.
    "default-src 'self' https://* wss://* data: blob: 'unsafe-inline' 'unsafe-eval'",
    "form-action 'self' https://*",
    "object-src 'none'",
    // Coming from this machine, it would be trusted with its usual port and with the local network.
    'treat-as-public-address',
    `frame-ancestors ${app} 'self'`,
    // A drawing can have scripts too, and none of ours would come before them.
    ...(isDocument && !isPage(headers) ? ['sandbox'] : []),
  ]
  return {
    ...Object.fromEntries(headers.filter(([name]) => passedOn.test(name))),
    'content-security-policy': policy.join('; '),
    // What no content policy stops: WebRTC, and connections made ahead of a request. Only newer browsers know it.
    'connection-allowlist': '(response-origin "https://*" "wss://*"); webrtc=block',
    'referrer-policy': 'same-origin',
    'cache-control': 'no-store',
  }
}

const passedOn = /^(content-(type|language|range)|accept-ranges|retry-after|location)$/

/** A page begins with our script, and finds in the view what it names at its home. */
export function asMainDocument(answer: HttpAnswer, { home, view, app }: Origins): HttpAnswer {
  if (!isPage(answer.headers)) return answer
  const html = decode(answer).replace(
    /(\s(?:src|href|action|poster)\s*=\s*["']?)(https:\/\/[^\s/?#"'>]+)/gi,
    (whole, before: string, origin: string) => (origin === home ? before + view : whole),
  )
  // The website's own policy holds from behind our script on, less what only a header can say.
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
    return new TextDecoder().decode(body) // No such encoding is known.
  }
}
