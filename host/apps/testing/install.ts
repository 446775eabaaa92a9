import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { onTestFinished, vi } from 'vitest'
import { temporaryFolder } from '../../testing/test-device.ts'

/** Gives the running test a machine without apps: the person's data folder is "own", the system's is "shared". */
export function bareMachine() {
  const root = temporaryFolder()
  vi.stubEnv('XDG_DATA_HOME', join(root, 'own'))
  vi.stubEnv('XDG_DATA_DIRS', join(root, 'shared'))
  onTestFinished(() => void vi.unstubAllEnvs())
  /** Writes a file and returns its whole path. */
  const write = (file: string, content: string | Buffer): string => {
    mkdirSync(dirname(join(root, file)), { recursive: true })
    writeFileSync(join(root, file), content, { mode: 0o755 })
    return join(root, file)
  }
  const install = (id: string, fields: Record<string, string> = {}, data = 'shared'): string => {
    const all = Object.entries({ Type: 'Application', Name: id, ...fields })
    const lines = ['[Desktop Entry]', ...all.map((field) => field.join('='))]
    const action = ['[Desktop Action new]', 'Name=New window', 'NoDisplay=true']
    return write(`${data}/applications/${id}.desktop`, [...lines, ...action].join('\n'))
  }
  return { root, write, install }
}
