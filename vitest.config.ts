import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './tools/chromium.ts'

const inBrowser = '**/*.browser.test.{ts,tsx}'
/** These drive the built app from Node. */
const walks = '**/*.walk.test.ts'
const notOurs = ['node_modules', 'dist', '.cache']
/** A busy machine is slow, and what hangs still ends. */
const patience = {
  testTimeout: 30_000,
  hookTimeout: 30_000,
  expect: { poll: { timeout: 20_000 } },
}

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          ...patience,
          name: 'node',
          include: ['**/*.test.ts'],
          exclude: [...notOurs, inBrowser, walks],
          pool: 'threads',
        },
      },
      {
        test: {
          ...patience,
          testTimeout: 90_000,
          name: 'walks',
          include: [walks],
          exclude: notOurs,
          pool: 'threads',
          globalSetup: 'tools/testing/build-once.ts',
        },
      },
      {
        plugins: [react()],
        test: {
          ...patience,
          name: 'chromium',
          include: [inBrowser],
          exclude: notOurs,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
})
