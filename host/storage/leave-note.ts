import { writeFileSync } from 'node:fs'

/** Writes a small file that a later start can do without. A failure is only logged. */
export function leaveNote(path: string, text: string): void {
  try {
    writeFileSync(path, text, { mode: 0o600 })
  } catch (error) {
    console.warn(`${path} could not be written (${(error as NodeJS.ErrnoException).code}).`)
  }
}
