/** Files below the app's own directories, and where the person picked a place. */
export interface Files {
  /** Follows links; undefined when nothing is at the path. */
  stat(path: string): Promise<FileFacts | undefined>
  /** The whole text; nothing when the file is missing. */
  readText(path: string): Promise<string | undefined>
  readBytes(path: string): Promise<Uint8Array | undefined>
  /** The first `length` characters, or fewer when the file is shorter; nothing when it is missing. */
  readStart(path: string, length: number): Promise<string | undefined>
  /** Makes missing parents, then writes over what is there. */
  write(path: string, content: string | Uint8Array): Promise<void>
  /** Replaces the file atomically: readers find the old or the new content, also after a crash. */
  writeAtomically(path: string, content: string | Uint8Array): Promise<void>
  /** Replaces `target` by the content of `source` in one step. */
  copyAtomically(source: string, target: string): Promise<void>
  /** Decompresses a gzip or zlib file in place. Any other file, or a damaged one, stays as it is. */
  decompressUnlabeled(path: string): Promise<void>
  /** Decrypts a subscription that the service encrypted for the address it came from. Any other file stays as it is. */
  decodeSubscriptionContent(path: string, url: string): Promise<void>
  makeDirectory(path: string): Promise<void>
  /** Names in a directory, sorted; none when it is missing. */
  list(path: string): Promise<string[]>
  /** Deletes a file, or a directory with all it holds. Does nothing when there is nothing. */
  remove(path: string): Promise<void>
  /** Waits for the lock file, calls `onHeld`, and holds the lock until the signal is aborted or the process ends. */
  lock(path: string, onHeld: () => void, signal: AbortSignal): Promise<void>
  /** The digest in lower-case hexadecimal. */
  sha256(path: string): Promise<string>
}

export interface FileFacts {
  kind: 'file' | 'directory'
  size: number
  /** Milliseconds since the epoch. */
  modified: number
}
