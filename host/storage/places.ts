import { readlinkSync, realpathSync } from 'node:fs'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { DeviceError } from '../../device/device-error.ts'
import { isMissing } from '../failures.ts'

/** The files and directories that the app may touch, with all below them. */
export class Places {
  readonly #allowed: string[]

  constructor(allowed: string[]) {
    this.#allowed = allowed
  }

  /** The path with every link followed, which is the one to use. Fails when it leads outside. */
  find(path: string): string {
    const real = followLinks(resolve(path))
    if (this.#allowed.some((place) => isWithin(followLinks(resolve(place)), real))) return real
    throw new DeviceError('file-system', `Not a place of the app: ${path}`, { code: 'EACCES' })
  }

  /** As `find`, for the entry itself when the path names a link. */
  findEntry(path: string): string {
    const whole = resolve(path)
    return join(this.find(dirname(whole)), basename(whole))
  }
}

function isWithin(place: string, path: string): boolean {
  return path === place || path.startsWith(place.endsWith(sep) ? place : place + sep)
}

/** Also where the end of the path doesn't exist yet, or is a link to what doesn't. */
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
