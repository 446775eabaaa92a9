import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { DeviceError } from '../../device/device-error.ts'

/** Returns the name of the wireless network in use, or undefined. Throws when the system doesn't report it. */
export async function readWifiName(): Promise<string | undefined> {
  const options = ['--terse', '--escape', 'no', '--fields', 'ACTIVE,SSID']
  // Else nmcli would translate "yes" into the person's language.
  const env = { ...process.env, LC_ALL: 'C.UTF-8', LANGUAGE: 'C' }
  const { stdout } = await promisify(execFile)('nmcli', [...options, 'device', 'wifi'], {
    env,
  }).catch((cause) => {
    throw new DeviceError('platform', 'This machine doesn’t tell its wireless network.', {
      cause,
    })
  })
  const mark = 'yes:'
  return stdout
    .split('\n')
    .find((line) => line.startsWith(mark))
    ?.slice(mark.length)
}
