import { readTextIfThere } from '../host/storage/read-file.ts'
import { replaceFile } from '../host/storage/replace-file.ts'
import { Turns } from '../host/storage/turns.ts'
import type { Account } from './accounts.ts'

/** What the service knows again after it was stopped. */
interface State {
  readonly accounts: Account[]
  /** The profiles that people have downloaded lead there. */
  linePort: number
}

/** Gives the state, which may be changed at will, and keeps it in the file whenever it is saved. */
export async function openStore(file: string | undefined) {
  const text = file && (await readTextIfThere(file))
  const state: State = text ? JSON.parse(text) : { accounts: [], linePort: 0 }
  const writes = new Turns()
  let saved = text
  const save = async () => {
    // Devices tell every few seconds that they are there: that is no news for the file.
    const next = JSON.stringify(state, (key, value) => (key === 'lastActiveAt' ? 0 : value))
    if (!file || next === saved) return
    saved = next
    await writes.run(() => replaceFile(file, next))
  }
  return { state, save }
}
