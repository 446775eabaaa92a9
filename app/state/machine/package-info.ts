import { type PackageInfo, ua } from '../../common/machine/package-info.ts'
import { derive } from '../container/provide.ts'
import { patchClashConfigProvider } from '../settings.ts'

/** Overridden when the container is created. */
export const packageInfoProvider = derive((): PackageInfo => ({ version: '', buildNumber: '' }))

/** The `User-Agent` header of downloads: the person's own, or else the app's. */
export const uaProvider = derive(
  ({ watch }) => watch(patchClashConfigProvider).globalUa?.trim() || ua(watch(packageInfoProvider)),
)
