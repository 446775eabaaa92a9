import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const engineAlone = 'chromium-headless-shell'

/** The path of a Chromium on this machine: the one named by TORVANE_CHROMIUM, else the first on the PATH. */
export function findChromium(): string | undefined {
  return process.env.TORVANE_CHROMIUM || findOnPath(names)
}

/** For tests, the engine alone where the machine has it: a whole browser spends seconds on the bars of each window. */
export function findTestChromium(): string | undefined {
  return process.env.TORVANE_CHROMIUM || findOnPath([engineAlone]) || findChromium()
}

/** Finds a Chromium or installs one: Debian's package where that is allowed, else the test runner's own. */
export async function requireChromium(): Promise<string> {
  const { chromium } = await import('playwright-core')
  const findAny = () => findChromium() ?? [chromium.executablePath()].find(isExecutable)
  const found = findAny()
  if (found) return found

  console.log('No Chromium found; installing one …')
  if (process.getuid?.() === 0 && tryRun('apt-get', ['update'])) {
    for (const name of ['chromium', engineAlone]) {
      tryRun('apt-get', ['install', '-y', '--no-install-recommends', name])
    }
  }
  if (!findAny()) tryRun('playwright-core', ['install', 'chromium'])
  const installed = findAny()
  if (installed) return installed
  throw new Error(
    'The screens are tested in Chromium, and none could be installed. Install Chromium, or name one with TORVANE_CHROMIUM=/path/to/chromium.',
  )
}

function findOnPath(programs: string[]): string | undefined {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => programs.map((name) => join(folder, name)))
    .find(isExecutable)
}

function tryRun(command: string, args: string[]): boolean {
  try {
    execFileSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] })
    return true
  } catch {
    return false
  }
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
