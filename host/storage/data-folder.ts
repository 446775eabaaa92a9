import { chmodSync, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { StartError } from '../start-error.ts'
import { tryLock } from './lock.ts'
import { readTextIfThere } from './read-file.ts'
import { leftBehind } from './replace-file.ts'

/** Another host serves the same data folder. Its page can be opened at the address. */
export class AlreadyRunning extends StartError {
  readonly pageAddress: string

  constructor(pageAddress: string) {
    super(`Torvane is already running: ${pageAddress}`)
    this.pageAddress = pageAddress
  }
}

/** The platform's default folder for the data of an app. */
export function defaultDataFolder(): string {
  const { env, platform } = process
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Torvane')
  if (platform === 'win32') return join(env.LOCALAPPDATA ?? homedir(), 'Torvane')
  return join(env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'torvane')
}

/** Our folder in the person's download folder; undefined when there is none. */
export function defaultDownloadFolder(): string | undefined {
  const downloads = join(homedir(), 'Downloads')
  return existsSync(downloads) ? join(downloads, 'Torvane') : undefined
}

/** Where a host leaves its page's address for the next start, which then opens that page. */
export const addressFile = (dataFolder: string): string => join(dataFolder, 'page-address')

/** A page that redirects to that address. A browser gets this one: everybody on the machine can read its arguments. */
export const redirectFile = (dataFolder: string): string => join(dataFolder, 'open-torvane.html')

/** The note of when the person last left the app. */
export const exitNote = 'last-exit'

export function forgetAddress(dataFolder: string): void {
  for (const file of [addressFile, redirectFile]) rmSync(file(dataFolder), { force: true })
}

/**
 * Makes the folder private to its user, and locks it until the returned function is called. A folder with somebody
 * else's files is refused before anything in it has changed.
 */
export async function claimDataFolder(folder: string): Promise<() => void> {
  for (let attempt = 0; attempt < 50; attempt++) {
    const release = takeFolder(folder)
    if (release) return release
    const pageAddress = await readTextIfThere(addressFile(folder))
    if (pageAddress) throw new AlreadyRunning(pageAddress)
    await wait(100) // A host that has the folder but no address is just starting or ending.
  }
  throw new StartError('Torvane is already running, but does not answer. End it and try again.')
}

function takeFolder(folder: string): (() => void) | undefined {
  try {
    mkdirSync(folder, { recursive: true })
    refuseForeign(folder)
    chmodSync(folder, 0o700)
    const release = tryLock(join(folder, lockFile))
    if (!release) return undefined
    removeLeftovers(folder, appFolders)
    forgetAddress(folder)
    return release
  } catch (error) {
    if (error instanceof StartError) throw error
    throw new StartError(
      `Torvane can’t use its folder ${folder}: ${(error as Error).message}\nMake it readable and writable for you, or name another folder with --data.`,
    )
  }
}

/** The first file that Torvane makes in its folder, where it stays. */
const lockFile = 'host.lock'

function refuseForeign(folder: string): void {
  // The default folder is ours, also when a backup has brought back only a part of it.
  if (folder === resolve(defaultDataFolder())) return
  const names = readdirSync(folder)
  // Some people delete a lock that seems to be left over: the note of the last exit also tells whose folder it is.
  if (names.some((name) => name === lockFile || name === exitNote)) return
  if (names.every((name) => mayComeFirst.test(name))) return
  throw new StartError(
    `Torvane needs a folder of its own, and ${folder} has other files.\nName a new folder with --data, such as ${join(folder, 'torvane')}`,
  )
}

/**
 * Matches the operator's signed configuration, what systems put into any folder, and the state of the played service,
 * which is all that comes back when somebody deletes the folder of a running host.
 */
const mayComeFirst =
  /^(platform\.json(\.sig)?|service\.json|lost\+found|\.DS_Store|\.Trash.*|desktop\.ini|Thumbs\.db)$/i

/** Removes what a killed host has left half-written. Links are not followed, since they may lead out of the folder. */
function removeLeftovers(folder: string, within?: ReadonlySet<string>): void {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.isFile() && leftBehind.test(entry.name)) rmSync(path)
    if (entry.isDirectory() && (!within || within.has(entry.name))) removeLeftovers(path)
  }
}

/** The folders in which the app replaces files, or did in older versions. A person may keep others beside them. */
const appFolders = new Set([
  'download-cache',
  'platform-discovery',
  'profiles',
  'providers',
  'scripts',
  'temporary',
])
