import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'

/** Keeps one key: the one that encrypts the stored secrets. */
export interface KeyHolder {
  /** Returns undefined when there is no key yet. */
  read(): Promise<string | undefined>
  write(key: string): Promise<void>
}

/** The keyring of a Linux desktop; undefined on other systems. Each data folder has a key of its own. */
export function systemKeyring(folder: string): KeyHolder | undefined {
  if (process.platform !== 'linux') return undefined
  const attributes = ['application', 'torvane', 'folder', folder]
  return {
    async read() {
      const { code, output, complaint } = await run('secret-tool', ['lookup', ...attributes])
      if (code === 0) return output
      if (complaint === '') return undefined
      throw new Error(`The keyring could not be read: ${complaint}`)
    },
    async write(key) {
      const label = '--label=Torvane'
      const { code, complaint } = await run('secret-tool', ['store', label, ...attributes], key)
      if (code !== 0) throw new Error(`The keyring refused the key: ${complaint}`)
    },
  }
}

/** Leaves a person the time to unlock the keyring. */
const unlockTimeoutMs = 60_000

/** Runs a program. Secrets go into `input`, since everybody on the machine can read the arguments of a process. */
async function run(command: string, args: string[], input = '') {
  const child = spawn(command, args, { timeout: unlockTimeoutMs })
  child.stdin.on('error', () => {}) // The program ended without reading; its exit code says why.
  child.stdin.end(input)
  const ended = new Promise<number | null>((resolve, reject) => {
    child.on('error', reject)
    child.on('close', resolve)
  })
  const [code, output, complaint] = await Promise.all([
    ended,
    text(child.stdout),
    text(child.stderr),
  ])
  return { code, output, complaint: complaint.trim() }
}
