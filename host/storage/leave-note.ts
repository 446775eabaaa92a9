import { writeFileSync } from 'node:fs'

/** Writes a small file that is only a help to a later start. When it can't be written, nothing else is lost. */
export function leaveNote(path: string, text: string): void {
  try {
    writeFileSync(path, text, { mode: 0o600 })
  } catch (error) {
    console.warn(`${path} could not be written (${(error as NodeJS.ErrnoException).code}).`)
  }
}
