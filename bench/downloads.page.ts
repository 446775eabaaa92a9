import { isAgeEncrypted } from '../app/common/age-file.ts'
import { AppPath } from '../app/common/app-path.ts'
import { normalProfile } from '../app/profiles/profile.ts'
import { update } from '../app/profiles/profile-download.ts'
import { override, StateContainer } from '../app/state/container.ts'
import { appPathProvider, deviceProvider } from '../app/state/device.ts'
import { connectDevice } from '../device/client.ts'

const { device } = await connectDevice()
const { read } = new StateContainer([
  override(deviceProvider, device),
  override(appPathProvider, new AppPath(await device.system.directories())),
])

/** Downloads a profile as the app does. */
const download = (url: string) =>
  measure(() =>
    update(
      normalProfile({ url }),
      async (path) => ((await isAgeEncrypted(device.files, path)) ? 'encrypted' : undefined),
      read,
    ),
  )

const idle = (milliseconds: number) =>
  measure(() => new Promise((resolve) => setTimeout(resolve, milliseconds)))

/** How long a task took, and for how long at most the page could do nothing else. */
async function measure(task: () => Promise<unknown>) {
  const { port1, port2 } = new MessageChannel()
  let longestBlock = 0
  let beat = performance.now()
  port1.onmessage = () => {
    const now = performance.now()
    longestBlock = Math.max(longestBlock, now - beat)
    beat = now
    port2.postMessage(null)
  }
  port2.postMessage(null)
  const start = performance.now()
  await task()
  const milliseconds = performance.now() - start
  port1.close()
  return { milliseconds, longestBlock }
}

const downloadsPage = { download, idle }
export type DownloadsPage = typeof downloadsPage
Object.assign(globalThis, downloadsPage)
