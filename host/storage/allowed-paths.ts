import { readlinkSync, realpathSync } from 'node:fs'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { DeviceError } from '../../device/device-error.ts'
import { isMissing } from '../failures.ts'

/** The files and directories that the app may access, with all below them. */
export class AllowedPaths {
  readonly #allowed: string[]

  constructor(allowed: string[]) {
    this.#allowed = allowed
  }

  /** Returns the path with all symbolic links resolved, which is the one to use. Throws when it leads outside. */
  find(path: string): string {
    const real = followLinks(resolve(path))
    if (this.#allowed.some((place) => isWithin(followLinks(resolve(place)), real))) return real
    throw new DeviceError('file-system', `Not a place of the app: ${path}`, {
      code: 'EACCES',
    })
  }

  /** As `find`, but returns the link itself when the path names one. */
  findEntry(path: string): string {
    const whole = resolve(path)
    return join(this.find(dirname(whole)), basename(whole))
  }
}

function isWithin(place: string, path: string): boolean {
  return path === place || path.startsWith(place.endsWith(sep) ? place : place + sep)
}

/** Resolves symbolic links, also when the end of the path doesn't exist yet or is a dangling link. */
function followLinks(path: string): string {
  try {
    return realpathSync(path)
  } catch (error) {
    if (!isMissing(error) || dirname(path) === path) throw error
  }
  const entry = join(followLinks(dirname(path)), basename(path))
  const target = linkTarget(entry)
  return target === undefined ? entry : followLinks(resolve(dirname(entry), target))
}

function linkTarget(path: string): string | undefined {
  try {
    return readlinkSync(path)
  } catch {
    return undefined
  }
}
