import { type PackageInfo, ua } from '../../common/machine/package-info.ts'
import { derive } from '../container/provide.ts'
import { patchClashConfigProvider } from '../settings.ts'

/** Given when the container is made. */
export const packageInfoProvider = derive((): PackageInfo => ({ version: '', buildNumber: '' }))

/** What the app calls itself when it downloads: what the person says, or else its own name. */
export const uaProvider = derive(
  ({ watch }) => watch(patchClashConfigProvider).globalUa?.trim() || ua(watch(packageInfoProvider)),
)
