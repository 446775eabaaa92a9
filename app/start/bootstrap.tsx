import type { ReactNode } from 'react'
import type { Device } from '../../device/device.ts'
import { PageNotice } from './page-notice.tsx'

/** Everything that must be there before the first screen, step by step, and then that screen. */
export async function bootstrap(device: Device): Promise<ReactNode> {
  await device.preferences.open()
  return <PageNotice title="Torvane VPN" />
}
