import { isShareLink, webUri } from './web-uri.ts'

/** Parses a link with one of the app's own schemes; null for any other text. */
export function appLink(text: string): URL | null {
  const link = URL.parse(text)
  return link && schemes.has(link.protocol) ? link : null
}

const schemes = new Set(['clash:', 'clashmeta:', 'torvane:'])

/** Whether the link only brings the app to the front. */
export function isActivation({ href }: URL): boolean {
  return /^\w+:\/\/activate$/i.test(href)
}

/** The URL of the profile that an app link offers to install. */
export function installConfigUrl({ host, searchParams }: URL): string | null {
  if (host.toLowerCase() !== 'install-config') return null
  return searchParams.get('url')?.trim() || null
}

/** The first text of these QR codes that is the URL of a profile or the share link of a proxy. */
export function profileUrlFromQrCodes(codes: readonly string[]): string | null {
  for (const code of codes) {
    const text = code.trim()
    if (webUri(text) || isShareLink(text)) return text
    const link = appLink(text)
    const offered = link && installConfigUrl(link)
    if (offered && webUri(offered)) return offered
  }
  return null
}
