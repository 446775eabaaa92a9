import { type Browser, type BrowserContextOptions, chromium } from 'playwright-core'
import { afterAll, onTestFinished } from 'vitest'
import { findChromium } from '../chromium.ts'

/** One for all tests of a file. */
let browser: Promise<Browser> | undefined
afterAll(async () => (await browser)?.close())

/** A browser that has seen nothing yet, until the running test has finished, and the errors that escape in its pages. */
export async function openBrowser(options: BrowserContextOptions = {}) {
  browser ??= chromium.launch({ executablePath: findChromium() })
  const context = await (await browser).newContext({
    locale: 'en-US',
    permissions: ['clipboard-read', 'clipboard-write'],
    ...options,
  })
  context.setDefaultTimeout(20_000)
  onTestFinished(() => context.close())
  const errors: string[] = []
  context.on('console', (message) => {
    // A page of the played service that refuses something is no error of the app.
    const isRefusal = /status of 4\d\d/.test(message.text()) && isPlayed(message.location().url)
    if (message.type() === 'error' && !isRefusal) errors.push(message.text())
  })
  context.on('weberror', (error) => errors.push(String(error.error())))
  return { context, errors }
}

const isPlayed = (address: string) => /^http:\/\/[\d.:]+\/[\da-f]{48}\//.test(address)
