import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './tools/chromium.ts'

const inBrowser = '**/*.browser.test.{ts,tsx}'
const notOurs = ['node_modules', 'dist', '.cache']

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: ['**/*.test.ts'],
          exclude: [...notOurs, inBrowser],
          pool: 'threads',
        },
      },
      {
        plugins: [react()],
        test: {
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
