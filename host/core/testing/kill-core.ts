import { readdirSync, readFileSync } from 'node:fs'

/** Kills the process of the core that has this data folder, as a machine does that runs out of memory. */
export function killCore(dataFolder: string, signal: NodeJS.Signals = 'SIGKILL'): void {
  const isCore = (id: string) => {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8')
      return command.includes('core/main.ts') && command.includes(dataFolder)
    } catch {
      return false
    }
  }
  const [core, ...others] = readdirSync('/proc').filter(
    (name) => /^\d+$/.test(name) && isCore(name),
  )
  if (!core || others.length > 0) throw new Error(`${dataFolder} has not one core`)
  process.kill(Number(core), signal)
}
