/*
 * Takes each visitor through the app in two ways that differ in input, size, language, text scale
 * and colours. `walk` opens the app with those settings, the same language is loaded into the
 * test, and `tour` goes in and out of the places by their buttons. Going in checks room, barriers
 * and focus; coming back checks that focus is on the button that led there. Both let the page come
 * to rest first, as a moving page would be measured halfway.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { currentAppLocalizations, loadAppLocalizations } from '../app/texts/app-localizations.ts'
import { barriersOf } from './testing/accessibility.ts'
import { keyboard, remoteControl } from './testing/hands.ts'
import { overflowOf } from './testing/overflow.ts'
import { buttonTo, placesOf, tour, visitors } from './testing/places.ts'
import { walk } from './testing/walk.ts'

/** Each brings together what is hardest, so that two are enough. */
const ways = [
  {
    name: 'by keyboard, at 320 px, with the longest words in the largest text',
    hands: keyboard,
    viewport: { width: 320, height: 640 },
    language: 'ru',
    scale: 1.4,
    colorScheme: 'light',
  },
  {
    name: 'by remote control, on a wide screen, in the dark',
    hands: remoteControl,
    viewport: { width: 1280, height: 720 },
    language: 'en',
    scale: 1,
    colorScheme: 'dark',
  },
] as const

const tours = ways.flatMap((way) => visitors.map((visitor) => ({ visitor, ...way })))

test.for(tours)(
  '$visitor gets everywhere $name',
  async ({ visitor, hands, viewport, language, scale, colorScheme }) => {
    const { page, app } = await walk({
      as: visitor === 'guest' ? undefined : visitor,
      settings: {
        appSettingProps: { locale: language },
        themeProps: { textScale: { enable: true, scale } },
      },
      hands,
      viewport,
      colorScheme,
    })
    // The test runs outside of the page and needs these texts itself, to find buttons by their
    // labels.
    await loadAppLocalizations(language)
    const texts = currentAppLocalizations.value
    // Leaves out inert parts, where a covered page could hold the same text.
    const onTop = page.locator(':not([inert], [inert] *)')

    await tour(placesOf(visitor, texts, viewport.width > 320), {
      async enter(place) {
        await hands.press(buttonTo(app, place))
        await page.getByText(place.shows).and(onTop).filter({ visible: true }).first().waitFor()
        await rest(page)
        // A page may wait beside the window until it has something to show.
        await expect.poll(() => overflowOf(page), { message: `Room in ${place.by}` }).toEqual([])
        // Soft, so that the tour goes on and one run reports the trouble of several places.
        expect.soft(await barriersOf(page), `Barriers in ${place.by}`).toEqual([])
        expect.soft(await hasFocus(page), `Focus in ${place.by}`).toBe(true)
      },
      async leave(place) {
        await app.back()
        await rest(page)
        // Matches only while the opener itself has the focus, so a count of 1 proves its return.
        const opener = buttonTo(app, place).and(page.locator(':focus'))
        await expect.poll(() => opener.count(), { message: `Focus on ${place.by}` }).toBe(1)
      },
    })
  },
)

const hasFocus = (page: Page) =>
  page.evaluate(() => !document.activeElement!.matches('body, [inert], [inert] *'))

/** Waits until nothing is loading or on its way. */
async function rest(page: Page): Promise<void> {
  // Endless animations are let through, since waiting for them would never end.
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
