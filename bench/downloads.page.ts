/*
 * Connects a browser page to the device and puts a function on globalThis that runs the app's own
 * profile update against it and times it. The function is set last, so whoever finds it can call
 * it at once.
 */
import { isAgeEncrypted } from '../app/common/encodings/age-file.ts'
import { AppPath } from '../app/common/machine/app-path.ts'
import { update } from '../app/profiles/downloads/profile-download.ts'
import { normalProfile } from '../app/profiles/profile.ts'
import { override, StateContainer } from '../app/state/container/container.ts'
import { appPathProvider, deviceProvider } from '../app/state/machine/device.ts'
import { connectDevice } from '../device/client.ts'

const { device } = await connectDevice()
const { read } = new StateContainer([
  override(deviceProvider, device),
  override(appPathProvider, new AppPath(await device.system.directories())),
])

/** Downloads a profile as the app does, and returns the milliseconds that it took. */
async function download(url: string): Promise<number> {
  const start = performance.now()
  // This check takes the place of a real validation: it looks only at whether the stored file is
  // encrypted.
  const validate = async (path: string) =>
    (await isAgeEncrypted(device.files, path)) ? 'encrypted' : undefined
  await update(normalProfile({ url }), validate, read)
  return performance.now() - start
}

const downloadsPage = { download }
export type DownloadsPage = typeof downloadsPage
Object.assign(globalThis, downloadsPage)
