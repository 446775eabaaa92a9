import type { Files } from '../../../device/files.ts'
import { dateTime } from '../../common/date-time.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { bigint, integer, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import type { Access } from '../../state/container/scope.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { getTextResponseForUrl } from '../downloads/request.ts'

/** A script of the person's that rewrites configurations. Its text is a file. */
export const Script = record({
  id: bigint,
  label: string,
  /** When the script's text was last written. */
  lastUpdateTime: dateTime,
  /** Null for a local script. */
  url: string.orNull,
  order: integer.orNull,
})
export interface Script extends ValueOf<typeof Script> {}

export const updatingKey = ({ id }: Script): string => `script_${id}`

export const path = ({ id }: Script, appPath: AppPath): string => appPath.getScriptPath(`${id}`)

/** The text of the script; undefined if its file is missing. */
export const content = (
  script: Script,
  appPath: AppPath,
  files: Files,
): Promise<string | undefined> => files.readText(path(script, appPath))

/** Downloads the script's text again, and returns the updated record. */
export async function update(script: Script, read: Access['read']): Promise<Script> {
  const text = await getTextResponseForUrl(script.url ?? '', read)
  return await save(script, text, read(appPathProvider), read(deviceProvider).files)
}

/** Replaces the script's text, and returns the updated record. */
export async function save(
  script: Script,
  text: string,
  appPath: AppPath,
  files: Files,
): Promise<Script> {
  await files.writeAtomically(path(script, appPath), text)
  return { ...script, lastUpdateTime: new Date() }
}
