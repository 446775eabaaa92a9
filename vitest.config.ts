import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { builtInConfigAlias } from './tools/built-in-config.ts'
import { findTestChromium } from './tools/chromium.ts'
import { LongestFirst } from './tools/testing/longest-first.ts'
import { waitTimeoutMs } from './tools/testing/wait-timeout.ts'

const inBrowser = '**/*.browser.test.{ts,tsx}'
/** Tests that run in Node and drive the built app. */
const walks = '**/*.walk.test.ts'
const notOurs = ['node_modules', 'dist', '.cache']
// Set in the environment for the commands that walks start.
process.env.TORVANE_BUILT_IN_CONFIG = 'service/testing/platform.json'
const resolve = { alias: builtInConfigAlias() }
/** Not threads: a program that one of them starts has, for a moment, all their ports, and a closed one stays taken. */
const pool = 'forks'
const limits = {
  testTimeout: 3 * waitTimeoutMs,
  hookTimeout: waitTimeoutMs,
  expect: { poll: { timeout: waitTimeoutMs } },
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    silent: 'passed-only',
    projects: [
      {
        resolve,
        test: {
          ...limits,
          name: 'node',
          include: ['**/*.test.ts'],
          exclude: [...notOurs, inBrowser, walks],
          pool,
        },
      },
      {
        resolve,
        test: {
          ...limits,
          testTimeout: 6 * waitTimeoutMs,
          name: 'walks',
          include: [walks],
          exclude: notOurs,
          pool,
          globalSetup: 'tools/testing/build-once.ts',
        },
      },
      {
        plugins: [react()],
        resolve,
        test: {
          ...limits,
          name: 'chromium',
          include: [inBrowser],
          // After the others: a browser has workers of its own, and both would starve.
          sequence: { groupOrder: 1 },
          setupFiles: 'tools/testing/park-mouse.ts',
          exclude: notOurs,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findTestChromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
})
