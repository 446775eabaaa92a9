import type { DeviceFacts } from '../../device/system.ts'
import type { PackageInfo } from '../common/machine/package-info.ts'
import { take } from '../common/text.ts'

/** The description of this device that the service lists among the account's devices. */
export const platformDeviceProfile = (
  { manufacturer, model, systemVersion }: DeviceFacts,
  { version }: PackageInfo,
) => ({
  platform: 'android',
  model: take(`${manufacturer} ${model}`.trim(), 120) || 'android',
  os_version: take(systemVersion.trim(), 64) || 'android',
  app_version: take(version, 64) || '1.0.0',
})
