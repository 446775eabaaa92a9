import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** A fresh folder, which is gone after the clean-up. */
export function scratchFolder(cleanUp: AsyncDisposableStack): string {
  const folder = mkdtempSync(join(tmpdir(), 'torvane-'))
  cleanUp.defer(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}
