import { chmodSync, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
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

export function forgetAddress(dataFolder: string): void {
  for (const file of [addressFile, redirectFile]) rmSync(file(dataFolder), { force: true })
}

/** Makes the folder private to its user, and locks it until the returned function is called. */
export async function claimDataFolder(folder: string): Promise<() => void> {
  for (let attempt = 0; attempt < 50; attempt++) {
    const release = takeFolder(folder)
    if (release) return release
    const pageAddress = await readTextIfThere(addressFile(folder))
    if (pageAddress) throw new AlreadyRunning(pageAddress)
    await wait(100) // The other host is just starting or ending.
  }
  throw new StartError('Torvane is already running, but does not answer. End it and try again.')
}

function takeFolder(folder: string): (() => void) | undefined {
  try {
    mkdirSync(folder, { recursive: true })
    chmodSync(folder, 0o700)
    const release = tryLock(join(folder, 'host.lock'))
    if (!release) return undefined
    removeLeftovers(folder)
    forgetAddress(folder)
    return release
  } catch (error) {
    throw new StartError(
      `Torvane can’t use its folder ${folder}: ${(error as Error).message}\nMake it readable and writable for you, or name another folder with --data.`,
    )
  }
}

/** Removes the temporary files of a killed host. Node's own recursive search would follow links out of the folder. */
function removeLeftovers(folder: string): void {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.isDirectory()) removeLeftovers(path)
    else if (leftBehind.test(entry.name)) rmSync(path)
  }
}
