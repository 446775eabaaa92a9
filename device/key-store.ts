/** Secrets by key, kept encrypted. */
export interface KeyStore {
  read(key: string): Promise<string | undefined>
  write(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
  /** Removes every secret, also when none can be read any more. */
  clear(): Promise<void>
}
