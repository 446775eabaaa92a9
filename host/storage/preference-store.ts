/*
 * Keeps settings of three kinds in one JSON file. The file is read once, and `StoredValues` then
 * serves the getters and has the whole set written anew for a change. Getters check the kind of
 * what they find, since the file itself promises nothing about it.
 */
import { DeviceError } from '../../device/device-error.ts'
import type { PreferenceStore } from '../../device/preference-store.ts'
import { readTextIfThere } from './read-file.ts'
import { replaceFile } from './replace-file.ts'
import { StoredValues } from './stored-values.ts'

export function createPreferenceStore(path: string): PreferenceStore {
  let reading: Promise<Record<string, unknown>> | undefined
  // Keeps the promise and not its result, so calls that come together share one read. A failed
  // read is kept too.
  const open = () => (reading ??= readPreferences(path))
  const values = new StoredValues(open, (preferences) =>
    replaceFile(path, JSON.stringify(preferences)),
  )
  const get = async <Value>(key: string, isRight: (value: unknown) => value is Value) => {
    const value = await values.get(key)
    if (value === undefined || isRight(value)) return value
    throw new DeviceError('platform', `The preference "${key}" holds another kind of value`, {
      code: 'wrong-kind',
    })
  }
  const set = (key: string, value: string | number | boolean) =>
    values.change((all) => all.set(key, value))
  return {
    async open() {
      await open()
    },
    getText: (key) => get(key, (value) => typeof value === 'string'),
    // Refuses fractions and numbers beyond 2^53 - 1, so 1.5 is of the wrong kind.
    getInteger: (key) => get(key, (value): value is number => Number.isSafeInteger(value)),
    getFlag: (key) => get(key, (value) => typeof value === 'boolean'),
    setText: set,
    setInteger: set,
    setFlag: set,
    remove: (key) => values.change((all) => all.delete(key)),
    // Goes through `change` so that the file is read first: a damaged one makes this fail and
    // stays as it is.
    clear: () => values.change((all) => all.clear()),
  }
}

async function readPreferences(path: string): Promise<Record<string, unknown>> {
  const text = await readTextIfThere(path)
  if (text === undefined) return {}
  const preferences = parseObject(text)
  if (preferences) return preferences
  throw new DeviceError(
    'platform',
    `The settings file ${path} is damaged. Put a copy in its place, or delete it to begin with fresh settings.`,
    { code: 'damaged' },
  )
}

/** Returns undefined when the text is not a JSON object. */
function parseObject(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text)
    // `typeof` also says `object` for null and arrays.
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) {
      return value as Record<string, unknown>
    }
  } catch {
    // Not JSON at all.
  }
  return undefined
}
