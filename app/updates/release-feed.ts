import { derive } from '../state/container/provide.ts'

/** The URLs of the public releases. */
export interface ReleaseFeed {
  /** Returns the latest release as JSON. */
  readonly latestRelease: string
  /** Redirects to the page of the latest release, whose URL ends with "tag/" and its tag. */
  readonly latestPage: string
  /** The base URL of the files of all releases, such as "v1.2.0/SHA256SUMS". */
  readonly downloads: string
}

export const releaseFeedProvider = derive(
  (): ReleaseFeed => ({
    latestRelease: 'https://api.releases.torvane.example/torvane/client/releases/latest',
    latestPage: 'https://releases.torvane.example/torvane/client/releases/latest',
    downloads: 'https://releases.torvane.example/torvane/client/releases/download',
  }),
)

export const releaseAssetUri = (feed: ReleaseFeed, tag: string, fileName: string): string =>
  `${feed.downloads}/${encodeURIComponent(tag)}/${encodeURIComponent(fileName)}`

export const releaseAssetName = (tag: string, suffix: string): string =>
  `Torvane VPN-${tag.replace(/^v/, '')}-${suffix}`

/** A request with a browser's `User-Agent`. */
export const asBrowser = (url: string) => ({
  url,
  headers: {
    'user-agent':
      'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Safari/537.36',
  },
})
