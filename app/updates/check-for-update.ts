import { DeviceError } from '../../device/device-error.ts'
import { headerValue } from '../common/addresses/http-headers.ts'
import { logFailure } from '../common/log/log.ts'
import { isObject, type JsonObject, parseJson } from '../common/records/json.ts'
import { string } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import { derive } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { httpClientProvider } from '../state/machine/http-client.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { compareVersions } from './compare-versions.ts'
import { type PlatformUpdate, readPlatformUpdate } from './platform-update.ts'
import { asBrowser, releaseFeedProvider } from './release-feed.ts'
import { platformUpdateTarget, type UpdateTarget } from './update-target.ts'

/** A published version of the app. */
export interface Release {
  readonly tagName: string
  /** The release notes. */
  readonly body: string | null
  /** Set when the commercial service offers the release. */
  readonly platformUpdate?: PlatformUpdate
}

/** Returns the latest release if it is newer than the installed app. */
export async function checkForUpdate(read: Read): Promise<Release | undefined> {
  const { version, buildNumber } = read(packageInfoProvider)
  const release = await findLatest(read)
  if (!release) return undefined
  const update = release.platformUpdate
  const difference = compareVersions(update?.version ?? release.tagName.replace(/^v/, ''), version)
  const isNewerBuild = difference === 0 && update && update.buildNumber > toNumber(buildNumber)
  return difference > 0 || isNewerBuild ? release : undefined
}

/** Returns the latest release, even if it is installed already. */
export async function latestRelease(read: Read): Promise<Release> {
  const release = await findLatest(read)
  if (release) return release
  throw new SyntaxError('No published release for this platform')
}

type Read = Access['read']

/** The commercial service's operations for releases. */
export interface ReleaseService {
  checkUpdate(asked: UpdateTarget & { version: string; buildNumber: number }): Promise<JsonObject>
}

/** Overridden by the platform. Undefined without a service, and then the public release feed is used. */
export const releaseServiceProvider = derive((): ReleaseService | undefined => undefined)

function findLatest(read: Read): Promise<Release | undefined> {
  const service = read(releaseServiceProvider)
  return service ? askService(service, read) : askFeed(read)
}

async function askService(service: ReleaseService, read: Read): Promise<Release | undefined> {
  const { version, buildNumber } = read(packageInfoProvider)
  const target = platformUpdateTarget(await read(deviceProvider).system.abi())
  const answer = await service.checkUpdate({
    ...target,
    version,
    buildNumber: toNumber(buildNumber),
  })
  const release = answer.release ?? null
  if (release === null) return undefined
  if (!isObject(release) || !isFor(target, release)) {
    throw new SyntaxError('Update target does not match this build')
  }
  const update = readPlatformUpdate(release, answer.force_update === true)
  return {
    tagName: `${update.version}+${update.buildNumber}`,
    body: update.releaseNotes,
    platformUpdate: update,
  }
}

const toNumber = (buildNumber: string): number =>
  /^\d+$/.test(buildNumber) ? Number(buildNumber) : 0

const isFor = ({ platform, arch, packageType }: UpdateTarget, release: JsonObject): boolean =>
  release.platform === platform &&
  (release.arch === arch || release.arch === 'universal') &&
  release.package_type === packageType &&
  release.channel === 'stable'

async function askFeed(read: Read): Promise<Release> {
  const { latestRelease } = read(releaseFeedProvider)
  try {
    const { body } = await read(httpClientProvider).request(asBrowser(latestRelease))
    return FeedRelease.fromJson(parseJson(new TextDecoder().decode(body)))
  } catch (error) {
    if (!(error instanceof DeviceError) || error.kind !== 'http') throw error
    logFailure('latest release API failed', error)
    return await askPage(read)
  }
}

const FeedRelease = record(
  { tagName: string, body: string.orNull },
  { names: { tagName: 'tag_name' } },
)

/** Reads the latest tag from the URL to which the release page redirects. This way, there are no release notes. */
async function askPage(read: Read): Promise<Release> {
  const { latestPage } = read(releaseFeedProvider)
  const request = { ...asBrowser(latestPage), followRedirects: false, refusedFrom: 400 }
  const location = headerValue(await read(httpClientProvider).request(request), 'location')
  const page = URL.parse(location ?? '', latestPage)
  const tag = page?.pathname.match(/\/tag\/([^/]+)/)?.[1]
  if (!tag) throw new SyntaxError('No release tag in the redirect')
  return { tagName: decodeURIComponent(tag), body: null }
}
