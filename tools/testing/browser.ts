import { type Browser, type BrowserContextOptions, chromium } from 'playwright-core'
import { afterAll, onTestFinished } from 'vitest'
import { findTestChromium } from '../chromium.ts'
import { waitTimeoutMs } from './wait-timeout.ts'

/** The browser that all tests of a file share. */
let browser: Promise<Browser> | undefined
afterAll(async () => (await browser)?.close())

export interface BrowserOptions extends BrowserContextOptions {
  /** A video in the format "y4m", which pages get from a fake camera. */
  readonly camera?: string
}

/** Opens a new browser context until the running test has finished, and collects the uncaught errors of its pages. */
export async function openBrowser({ camera, ...options }: BrowserOptions = {}) {
  const launched = camera ? launchWithCamera(camera) : (browser ??= launch())
  const context = await (await launched).newContext({
    locale: 'en-US',
    permissions: ['clipboard-read', 'clipboard-write', ...(camera ? ['camera'] : [])],
    ...options,
  })
  context.setDefaultTimeout(waitTimeoutMs)
  onTestFinished(() => context.close())
  const errors: string[] = []
  context.on('console', (message) => {
    // A status 4xx for a page of the played service is no error of the app.
    const isRefusal = /status of 4\d\d/.test(message.text()) && isPlayed(message.location().url)
    if (message.type() === 'error' && !isRefusal) errors.push(message.text())
  })
  context.on('weberror', (error) => errors.push(String(error.error())))
  return { context, errors }
}

/** As in a person's browser, each site has a process of its own, and messages between processes are limited. */
const launch = (...args: string[]) =>
  chromium.launch({
    executablePath: findTestChromium(),
    args: ['--site-per-process', ...args],
    ignoreDefaultArgs: ['--disable-ipc-flooding-protection'],
  })

async function launchWithCamera(film: string): Promise<Browser> {
  const own = await launch(
    '--use-fake-ui-for-media-stream',
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-video-capture=${film}`,
  )
  onTestFinished(() => own.close())
  return own
}

const isPlayed = (address: string) => /^http:\/\/[\d.:]+\/[\da-f]{48}\//.test(address)
