import type { Files } from '../../../device/files.ts'

/** The size of a file in bytes, and its age. */
export interface FileInfo {
  readonly size: number
  /** Null when the file system doesn't know. */
  readonly lastModified: Date | null
}

export async function getFileInfo(files: Files, path: string): Promise<FileInfo | null> {
  const facts = await files.stat(path)
  if (!facts) return null
  const lastModified = new Date(facts.modified)
  return { size: facts.size, lastModified: lastModified.getFullYear() < 1971 ? null : lastModified }
}
