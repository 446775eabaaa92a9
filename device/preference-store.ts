/**
 * Small values by key. The file is opened once: when that fails, it stays failed and the file stays as it is.
 * Reading a key as the wrong kind fails. A write answers when it is durable.
 */
export interface PreferenceStore {
  open(): Promise<void>
  getText(key: string): Promise<string | undefined>
  getInteger(key: string): Promise<number | undefined>
  getFlag(key: string): Promise<boolean | undefined>
  setText(key: string, value: string): Promise<void>
  setInteger(key: string, value: number): Promise<void>
  setFlag(key: string, value: boolean): Promise<void>
  remove(key: string): Promise<void>
  /** Removes every key, whoever stored it. */
  clear(): Promise<void>
}
