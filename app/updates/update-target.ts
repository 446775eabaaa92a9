/** The platform and processor that a package must support. */
export interface UpdateTarget {
  readonly platform: string
  readonly arch: string
  readonly packageType: string
}

/** Parses `System.abi`, such as "linux_x64". */
export function platformUpdateTarget(abi: string): UpdateTarget {
  const [platform = '', processor = ''] = abi.split('_')
  const [packageType, ...processors] = packages.get(platform) ?? []
  if (packageType && processors.includes(processor)) {
    return { platform, arch: processor === 'arm' ? 'armv7' : processor, packageType }
  }
  throw new Error(`Unsupported update ABI: ${abi}`)
}

/** The type of a platform's packages, and the processors they are made for. */
const packages = new Map([
  ['android', ['apk', 'arm64', 'arm', 'x64']],
  ['windows', ['portable', 'x64', 'arm64']],
  ['macos', ['dmg', 'arm64', 'x64']],
  ['linux', ['appimage', 'arm64', 'arm', 'x64']],
  ['ios', ['ipa', 'arm64', 'x64']],
])

/** The file suffix of packages that the app can install itself; undefined where the person has to. */
export const selfUpdateAssetSuffix = (abi: string): string | undefined => selfUpdates.get(abi)

const selfUpdates = new Map([
  ['android_arm64', 'android-arm64-v8a.apk'],
  ['android_arm', 'android-armeabi-v7a.apk'],
  ['android_x64', 'android-x86_64.apk'],
])
