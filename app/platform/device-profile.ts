import type { DeviceFacts } from '../../device/system.ts'
import type { PackageInfo } from '../common/machine/package-info.ts'
import { take } from '../common/text.ts'

/** What a person sees of this device where they manage the devices of their account, as the service takes it. */
export const platformDeviceProfile = (
  { manufacturer, model, systemVersion }: DeviceFacts,
  { version }: PackageInfo,
) => ({
  platform: 'android',
  model: take(`${manufacturer} ${model}`.trim(), 120) || 'android',
  os_version: take(systemVersion.trim(), 64) || 'android',
  app_version: take(version, 64) || '1.0.0',
})
