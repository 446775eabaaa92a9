/**
 * Small values by key. Once the file could not be read, all calls fail and the file stays as it is. Reading a value as
 * another type fails too. A write resolves when it is durable.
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
