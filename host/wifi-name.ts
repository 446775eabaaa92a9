import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

/** The name of the wireless network in use; none without one. Fails where the system doesn't tell. */
export async function readWifiName(): Promise<string | undefined> {
  const options = ['--terse', '--escape', 'no', '--fields', 'ACTIVE,SSID']
  const { stdout } = await promisify(execFile)('nmcli', [...options, 'device', 'wifi'])
  const mark = 'yes:'
  return stdout
    .split('\n')
    .find((line) => line.startsWith(mark))
    ?.slice(mark.length)
}
