import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The path of the first of these programs that this machine has. */
export function findOnPath(...programs: string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return programs.flatMap((name) => folders.map((folder) => join(folder, name))).find(isExecutable)
}

/** Installs the Debian package of a program, if this runs as root. Returns the program's path, or undefined. */
export function installFromDebian(program: string): string | undefined {
  if (process.getuid?.() !== 0 || !findOnPath('apt-get')) return undefined
  console.log(`Installing ${program} with apt-get …`)
  run('apt-get', 'update')
  run('apt-get', 'install', '-y', '--no-install-recommends', program)
  return findOnPath(program)
}

/** Runs a program and shows only its errors. Callers check by themselves whether it has succeeded. */
export function run(command: string, ...args: string[]): void {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  spawnSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'], env })
}

export function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
