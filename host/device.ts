import { mkdirSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Device } from '../device/device.ts'
import { createChannels } from './channels.ts'
import { createLinks, IncomingLinks, type LinkOptions } from './desktop/links.ts'
import { network } from './desktop/network.ts'
import { createSystem } from './desktop/system.ts'
import { createVisits } from './desktop/visits.ts'
import { withDeviceErrors } from './failures.ts'
import { createHttp } from './http/client.ts'
import type { LocalOrigins } from './http/connections.ts'
import { readLastExit } from './page/last-exit.ts'
import { AllowedPaths } from './storage/allowed-paths.ts'
import { createDatabase } from './storage/database.ts'
import { createFiles } from './storage/files.ts'
import { createKeyStore } from './storage/key-store.ts'
import type { KeyHolder } from './storage/keyring.ts'
import { createPreferenceStore } from './storage/preference-store.ts'
import { createWebViews, type WebViewSites } from './web-view/sites.ts'

export interface DeviceOptions extends LinkOptions {
  /** Whatever must be stopped when the device is no longer needed is registered here. */
  cleanUp: AsyncDisposableStack
  /** Ends the program. */
  exit: () => void
  /** Where everything is kept; made when missing, and readable by its user only. */
  dataFolder: string
  /** Where the person finds what was downloaded; none when the machine has no such place. */
  downloadFolder?: string
  /** The command line that the app sees. */
  commandLine?: string[]
  /** Files and directories that the person picked, beside the app's own. */
  picked?: string[]
  /** Holds the key of the secure store; a key file does when there is none. */
  keyring?: KeyHolder
  incomingLinks?: IncomingLinks
  webViewSites?: WebViewSites
  /** Hosts that a process on this machine serves, by their names. */
  localOrigins?: LocalOrigins
  /** 16 bytes; see `System.passwordMask`. */
  passwordMask?: Uint8Array
  /** Whether the machine is a television, used with a remote control. */
  isTelevision?: boolean
}

/** The machine as the app sees it, served by this process. */
export function createDevice({
  cleanUp,
  exit,
  dataFolder,
  downloadFolder,
  commandLine = [],
  picked = [],
  keyring,
  incomingLinks = new IncomingLinks(),
  webViewSites,
  localOrigins = new Map(),
  passwordMask = defaultPasswordMask,
  isTelevision,
  ...linkOptions
}: DeviceOptions): Device {
  const directories = {
    data: dataFolder,
    // Emptied at each start, so its name is one that nobody else gives.
    temporary: join(dataFolder, 'torvane-temporary'),
    downloads: downloadFolder,
    preferencesFile: join(dataFolder, 'preferences.json'),
  }
  rmSync(directories.temporary, { recursive: true, force: true })
  mkdirSync(directories.temporary, { recursive: true, mode: 0o700 })
  cleanUp.defer(() => rm(directories.temporary, { recursive: true, force: true }))
  const paths = new AllowedPaths([
    dataFolder,
    ...(downloadFolder ? [downloadFolder] : []),
    ...picked,
  ])
  const iconCache = join(directories.temporary, 'app-icons')
  const http = withDeviceErrors(createHttp({ paths, localOrigins, cleanUp }))
  return {
    system: withDeviceErrors(
      createSystem({
        directories,
        commandLine,
        passwordMask,
        lastExit: () => readLastExit(dataFolder),
        exit,
        isTelevision,
      }),
    ),
    files: withDeviceErrors(createFiles(paths)),
    preferences: withDeviceErrors(createPreferenceStore(directories.preferencesFile)),
    keys: withDeviceErrors(createKeyStore(join(dataFolder, 'secrets.json'), keyring)),
    channels: withDeviceErrors(createChannels({ home: dataFolder, iconCache, cleanUp })),
    http,
    network: withDeviceErrors(network),
    links: withDeviceErrors(createLinks(incomingLinks, directories.temporary, linkOptions)),
    visits: withDeviceErrors(createVisits()),
    webViews: withDeviceErrors(createWebViews(http, webViewSites)),
    database: withDeviceErrors(createDatabase(join(dataFolder, 'database.sqlite'), cleanUp)),
  }
}

const defaultPasswordMask = Buffer.from('a44a9540faf3ad7652d6fdced0619218', 'hex')
