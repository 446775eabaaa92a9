import { ReleaseNotVerifiedException } from '../common/exceptions.ts'
import { logFailure } from '../common/log/log.ts'
import type { Access } from '../state/container/scope.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { httpClientProvider } from '../state/machine/http-client.ts'
import type { PlatformUpdate } from './platform-update.ts'
import { asBrowser, releaseAssetUri, releaseFeedProvider } from './release-feed.ts'

export interface ReleaseDownload {
  readonly directory: string
  readonly fileName: string
  readonly tagName: string
  /** For a release that the commercial service offers. */
  readonly platformUpdate?: PlatformUpdate
  readonly signal?: AbortSignal
  readonly onProgress?: (received: number, total: number | undefined) => void
}

/** Downloads a package and verifies its checksum. Returns its path. */
export async function downloadVerifiedRelease(
  download: ReleaseDownload,
  read: Access['read'],
): Promise<string> {
  const { directory, fileName, tagName, platformUpdate, signal, onProgress } = download
  const http = read(httpClientProvider)
  const feed = read(releaseFeedProvider)
  // Certificates are always verified here, whatever the person's settings.
  const ask = (url: string) => ({ ...asBrowser(url), acceptUntrusted: false })
  const findPublished = async () => {
    const checksums = ask(releaseAssetUri(feed, tagName, 'SHA256SUMS'))
    const { body } = await http.request(checksums, signal)
    return releaseChecksum(new TextDecoder().decode(body), fileName)
  }
  const published = platformUpdate ? platformUpdate.sha256 : await findPublished()
  if (!published || !isPlainName(fileName)) throw new ReleaseNotVerifiedException(fileName)

  const path = `${directory}/${fileName}`
  const url = platformUpdate?.downloadUrl ?? releaseAssetUri(feed, tagName, fileName)
  const phone = read(appProvider)
  const userAgent = ask(url).headers['user-agent']
  if (phone) await phone.downloadFile({ url, path, title: fileName, userAgent }, signal, onProgress)
  else await http.download({ ...ask(url), maxBodyBytes }, path, signal, onProgress)
  if ((await read(deviceProvider).files.sha256(path)) === published) return path
  throw new ReleaseNotVerifiedException(fileName)
}

/** Raises the usual limit, since packages are larger than other downloads. */
const maxBodyBytes = 1024 * 1024 * 1024

/** Whether the name contains no path, since it comes from the server. */
const isPlainName = (fileName: string): boolean =>
  fileName !== '.' && fileName !== '..' && /^[^/\\\0]+$/.test(fileName)

/** The file's digest in a SHA256SUMS list, in lower case. */
export function releaseChecksum(checksums: string, fileName: string): string | undefined {
  for (const line of checksums.split('\n')) {
    const [, digest, name] = /^([\da-f]{64}) [ *](?:\.\/)?(.+)$/i.exec(line.trim()) ?? []
    if (name === fileName) return digest?.toLowerCase()
  }
  return undefined
}

/** Removes all packages that were downloaded. A failure is only logged. */
export async function clearUpdateDownloads(read: Access['read']): Promise<void> {
  const logLeftOver = (error: unknown) => logFailure('Clearing update downloads failed', error)
  const { files } = read(deviceProvider)
  const { updateDirPath } = read(appPathProvider)
  await read(appProvider)?.clearDownloads().catch(logLeftOver)
  await files.remove(updateDirPath).catch(logLeftOver)
}
