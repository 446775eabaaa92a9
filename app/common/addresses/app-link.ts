import { isShareLink, webUri } from './web-uri.ts'

/** The link, when the text is one that leads into the app. */
export function appLink(text: string): URL | null {
  const link = URL.parse(text)
  return link && schemes.has(link.protocol) ? link : null
}

const schemes = new Set(['clash:', 'clashmeta:', 'torvane:'])

/** Whether the link says nothing but that the app shall come forward. */
export function isActivation({ href }: URL): boolean {
  return /^\w+:\/\/activate$/i.test(href)
}

/** The address of the profile that an app link offers. */
export function installConfigUrl({ host, searchParams }: URL): string | null {
  if (host.toLowerCase() !== 'install-config') return null
  return searchParams.get('url')?.trim() || null
}

/** The first address of a profile, or link that describes a proxy, among the texts of QR codes. */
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
