/*
 * Answers the app's questions about the machine and the program. What differs from start to start
 * comes in as `SystemFacts` and is handed back through promises, while the rest is read from Node
 * and package.json.
 */
import { hostname, release, type } from 'node:os'
import type { Directories, System, SystemColors } from '../../device/system.ts'
import app from '../../package.json' with { type: 'json' }
import { readSystemColors } from './system-colors.ts'

interface SystemFacts {
  directories: Directories
  commandLine: string[]
  passwordMask: Uint8Array
  lastExit: System['lastExit']
  exit: () => void
  isTelevision?: boolean
}

export function createSystem({
  directories,
  commandLine,
  passwordMask,
  lastExit,
  exit,
  isTelevision = false,
}: SystemFacts): System {
  let colors: Promise<SystemColors> | undefined
  return {
    directories: async () => directories,
    commandLine: async () => commandLine,
    // An ARM Mac gives "macos_arm64"; a platform that isn't in the map, such as linux, keeps
    // Node's name.
    abi: async () => `${platforms.get(process.platform) ?? process.platform}_${process.arch}`,
    packageInfo: async () => ({ version: app.version, buildNumber: String(app.buildNumber) }),
    deviceFacts: async () => ({
      sdkLevel: 0,
      isTelevision,
      manufacturer: '',
      model: hostname(),
      systemVersion: `${type()} ${release()}`,
    }),
    lastExit,
    // Keeps the promise, not its result, so calls that overlap share one reading. A later change
    // of accent isn't seen.
    colors: () => (colors ??= readSystemColors()),
    passwordMask: async () => passwordMask,
    async exit() {
      setImmediate(exit) // After the answer to this call was sent.
    },
  }
}

/** The names of platforms that Node calls otherwise. */
const platforms = new Map([
  ['darwin', 'macos'],
  ['win32', 'windows'],
])
