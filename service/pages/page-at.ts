/** Which hosts have pages here, and where a browser finds them. Plain data, which crosses to another thread. */
export interface PlayedPages {
  readonly officeAddress: string
  /** Domains of which every host is played. */
  readonly domains: readonly string[]
  readonly otherHosts: readonly string[]
}

/** Returns the URL at which a browser finds a page of a played host; undefined for any other. */
export function pageAt(pages: PlayedPages, address: string): string | undefined {
  const { protocol, host, pathname, search, hash } = new URL(address)
  const isPlayed =
    pages.otherHosts.includes(host) ||
    pages.domains.some((domain) => `.${host}`.endsWith(`.${domain}`))
  if (protocol === 'https:' && isPlayed) {
    return `${pages.officeAddress}${host}${pathname}${search}${hash}`
  }
}
