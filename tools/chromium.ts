import type { Browser } from 'playwright-core'
import { findOnPath, installFromDebian, isExecutable, run } from './programs.ts'

const wholeBrowsers = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
/** For tests: a whole browser spends seconds on the user interface of each window. */
const headlessShell = 'chromium-headless-shell'

export async function launchChromium(): Promise<Browser> {
  const { chromium } = await import('playwright-core')
  return await chromium.launch({ executablePath: await requireChromium() })
}

/** The path of a whole Chromium, as a person has it. One is installed when there is none. */
export async function requireChromium(): Promise<string> {
  return named() ?? findOnPath(...wholeBrowsers) ?? (await install('chromium'))
}

/** Returns undefined when the test runner has to use its own browser. */
export function findTestChromium(): string | undefined {
  return named() ?? findOnPath(headlessShell, ...wholeBrowsers)
}

/** Installs a browser for the tests. On a developer's machine, any Chromium that is there will do. */
export async function requireTestChromium(): Promise<void> {
  if (named() ?? findOnPath(headlessShell)) return
  const whole = findOnPath(...wholeBrowsers)
  if (!whole) await install(headlessShell)
  else if (!(process.env.CI && installFromDebian(headlessShell))) {
    console.log(`The tests run in ${whole}. They would be quicker with ${headlessShell}.`)
  }
}

function named(): string | undefined {
  const path = process.env.TORVANE_CHROMIUM
  if (!path) return undefined
  if (isExecutable(path)) return path
  throw new Error(`TORVANE_CHROMIUM names ${path}, which is no program.`)
}

/** Debian's package where that is allowed, else the test runner's own browser. */
async function install(debianPackage: string): Promise<string> {
  const own = (await import('playwright-core')).chromium.executablePath()
  const found = isExecutable(own) ? own : installFromDebian(debianPackage)
  if (found) return found
  console.log('Downloading a Chromium for Playwright …')
  run('playwright-core', 'install', 'chromium')
  if (isExecutable(own)) return own
  throw new Error(
    `Chromium is needed, and none could be installed. Install ${debianPackage}, or name one with TORVANE_CHROMIUM=/path/to/chromium.`,
  )
}
