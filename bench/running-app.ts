/*
 * Builds the page, serves it from a host with a new temporary folder, and opens it in Chromium at
 * phone size. Each resource registers its release on the caller's stack as soon as it exists, so a
 * failure half-way still gives back the earlier ones. It also picks the places that a benchmark
 * can open repeatedly.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { currentAppLocalizations } from '../app/texts/app-localizations.ts'
import { startHost } from '../host/host.ts'
import { buildPage } from '../tools/build-page.ts'
import { requireChromium } from '../tools/chromium.ts'
import { playService } from '../tools/play-service.ts'
import { App } from '../tools/testing/app.ts'
import { type Place, placesOf, type Visitor } from '../tools/testing/places.ts'

export const phone = { width: 420, height: 860 }
export const wide = { width: 1280, height: 800 }

/** Opens the built app in Chromium, on a fresh host with the played service. The folder is for any use. */
export async function runApp(cleanUp: AsyncDisposableStack, visitor: Visitor = 'guest') {
  await buildPage()
  // The stack releases in reverse order: the browser closes, then the host, and the folder goes
  // last, when neither uses it any more.
  const folder = mkdtempSync(join(tmpdir(), 'torvane-bench-'))
  cleanUp.defer(() => rmSync(folder, { recursive: true, force: true }))
  const host = await startHost({ dataFolder: join(folder, 'data'), playHosts: playService })
  cleanUp.defer(() => host.close())
  const browser = await chromium.launch({ executablePath: await requireChromium() })
  cleanUp.defer(() => browser.close())
  const page = await browser.newPage({ viewport: phone, locale: 'en-US' })
  await page.goto(host.pageAddress())
  const app = new App(page)
  await app.started()
  if (visitor !== 'guest') await app.signIn(visitor)
  return { page, app, folder }
}

/** Those that can be opened again and again: their buttons change nothing, and ask nothing of the service first. */
export function plainPlacesOf(visitor: Visitor, isWide = false): Place[] {
  const texts = currentAppLocalizations.value
  const plain = (places: readonly Place[] = []): Place[] => {
    // Of the places a, b, step, c only a and b stay. Without a step the index is -1, which as an
    // end for `slice` would drop the last place, hence `undefined`.
    const firstStep = places.findIndex(({ kind }) => kind === 'step')
    return places
      .slice(0, firstStep < 0 ? undefined : firstStep)
      .filter(({ by }) => by !== texts.checkUpdate)
      .map((place) => ({ ...place, within: plain(place.within) }))
  }
  return plain(placesOf(visitor, texts, isWide))
}

export const nameOf = ({ by }: Place): string => (typeof by === 'string' ? by : by.source.slice(1))
