import { webUriWithoutLogin } from '../common/addresses/web-uri.ts'
import type { Json } from '../common/records/json.ts'
import { integer, string, type ValueOf } from '../common/records/kind.ts'
import { record, snakeCase } from '../common/records/record.ts'

const Metadata = record(
  {
    version: string,
    buildNumber: integer,
    releaseNotes: string.or(''),
    filename: string,
    /** In lower-case hexadecimal. */
    sha256: string,
    downloadUrl: string,
  },
  { keys: snakeCase },
)

/** A release that the commercial service offers. */
export interface PlatformUpdate extends ValueOf<typeof Metadata> {
  /** Whether the app can't be used without it. */
  readonly forced: boolean
}

/** Throws unless the version, file name, checksum and https URL are valid. */
export function readPlatformUpdate(json: Json, forced: boolean): PlatformUpdate {
  const update = Metadata.fromJson(json)
  const url = webUriWithoutLogin(update.downloadUrl)
  const isSound =
    /^\d+\.\d+\.\d+(-[\dA-Za-z.-]+)?$/.test(update.version) &&
    update.buildNumber >= 0 &&
    /^[A-Za-z\d][\w.-]{1,179}$/.test(update.filename) &&
    /^[\da-f]{64}$/.test(update.sha256) &&
    url?.protocol === 'https:' &&
    !update.downloadUrl.includes('#')
  if (!isSound) throw new SyntaxError('Invalid platform update metadata')
  return { ...update, forced }
}
