import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { currentAppLocalizations, loadAppLocalizations } from '../../app/texts/app-localizations.ts'
import { languageTag, type SupportedLocale, supportedLocales } from '../../app/texts/locales.ts'
import { barriersOf } from './accessibility.ts'
import { keyboard, remoteControl } from './hands.ts'
import { overflowOf, textsOf } from './overflow.ts'
import { type WalkOptions, walk } from './walk.ts'

/** The devices and settings to test with. Each combines what is hardest to get right, so that two are enough. */
export const environments = [
  {
    name: 'by keyboard, at 320 px, with the longest words in the largest text',
    hands: keyboard,
    viewport: { width: 320, height: 640 },
    // At 448 px, text of this scale has the layout of normal text at 320 px; at 480 px, that of a common phone.
    widths: [480, 448, 320],
    locale: 'ru',
    scale: 1.4,
    colorScheme: 'light',
  },
  {
    name: 'by remote control, on a wide screen, in the dark',
    hands: remoteControl,
    viewport: { width: 1280, height: 720 },
    widths: [1280],
    locale: 'en',
    scale: 1,
    colorScheme: 'dark',
  },
] as const

export type Environment = (typeof environments)[number]

/** The places that were looked at in every language. For other visitors they hold mostly the same. */
const inspected = new Set<string>()

/** Starts a walk in an environment, and loads the texts of its language. */
export async function walkIn(
  environment: Environment,
  options: Pick<WalkOptions, 'as' | 'prepare'> = {},
) {
  const { hands, viewport, widths, locale, scale, colorScheme } = environment
  const settings = { themeProps: { textScale: { enable: true, scale } } }
  const walked = await walk({ ...options, settings, hands, viewport, locale, colorScheme })
  const { page } = walked
  await loadAppLocalizations(locale)
  const isWide = viewport.width > 600
  /** Looks for cut words in the other languages, with the room of a common phone. */
  const inspectLanguages = async (shows: string | RegExp) => {
    const ownTexts = await textsOf(page)
    await page.setViewportSize({ ...viewport, width: widths[0] })
    for (const other of supportedLocales) {
      if (other === locale) continue
      if (!(await changeLanguage(page, other))) break
      await rest(page)
      const message = `Room at ${shows} in ${other}`
      expect.soft(await overflowOf(page, ownTexts), message).toEqual([])
    }
    await changeLanguage(page, locale)
    await page.setViewportSize(viewport)
  }
  return {
    ...walked,
    texts: currentAppLocalizations.value,
    isWide,
    /** Waits until the text is visible on the top page, and then checks for cut words, barriers and a lost focus. */
    inspect: async (shows: string | RegExp, { needsFocus = true } = {}): Promise<void> => {
      const onTop = page.locator(':not([inert], [inert] *)')
      await page.getByText(shows).and(onTop).filter({ visible: true }).first().waitFor()
      await rest(page)
      // A page may wait outside the window until its content has loaded.
      for (const width of widths) {
        await page.setViewportSize({ ...viewport, width })
        const message = `Room at ${shows}, ${width} px wide`
        await expect.poll(() => overflowOf(page), { message }).toEqual([])
      }
      if (!isWide && !inspected.has(String(shows))) await inspectLanguages(shows)
      inspected.add(String(shows))
      await rest(page)
      expect.soft(await barriersOf(page), `Barriers at ${shows}`).toEqual([])
      if (needsFocus) expect.soft(await hasFocus(page), `Focus at ${shows}`).toBe(true)
    },
  }
}

const hasFocus = (page: Page) =>
  page.evaluate(() => !document.activeElement!.matches('body, [inert], [inert] *'))

/** Waits until nothing is loading or moving. */
export async function rest(page: Page): Promise<void> {
  // What follows the size of something else has its place only once the next frame is over.
  await page.evaluate(async () => {
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  })
  await page.waitForFunction(
    () =>
      !document.querySelector('[aria-busy=true]:not([inert] *), .route[inert]:last-child') &&
      document
        .getAnimations()
        .every(
          (each) =>
            each.playState !== 'running' || each.effect?.getTiming().iterations === Infinity,
        ),
  )
}

/** Changes the browser's preferred language. Returns whether the app follows it: not after it has ended. */
const changeLanguage = (page: Page, locale: SupportedLocale): Promise<boolean> =>
  page.evaluate(async (tag) => {
    Object.defineProperty(navigator, 'languages', { value: [tag], configurable: true })
    dispatchEvent(new Event('languagechange'))
    const end = performance.now() + 2000
    const isSpoken = () => document.documentElement.lang === tag
    while (!isSpoken() && performance.now() < end) await new Promise(requestAnimationFrame)
    return isSpoken()
  }, languageTag(locale))
