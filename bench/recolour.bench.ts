// What another seed colour costs a page of 500 elements, beside a plain change of the same custom properties.

import { launchChromium } from '../tools/chromium.ts'
import { busyTime } from './measuring/busy-time.ts'
import { round } from './measuring/figures.ts'
import { loadPage } from './measuring/load-page.ts'
import type { Change, RecolourPage } from './recolour.page.tsx'

/**
 * Serves both as the number of changes to make and as the divisor for the time of one change.
 */
const frames = 200

await using browser = await launchChromium()
const page = await browser.newPage()
await loadPage(page, 'bench/recolour.page.tsx')
const devTools = await page.context().newCDPSession(page)
await devTools.send('Performance.enable')

// This result is dropped: the run gets first-time work in the page out of the way before the two
// that count.
await measure('by theme')
const plain = await measure('by hand')
const theme = await measure('by theme')
console.table({
  'custom properties by hand': plain,
  'another theme': { ...theme, ratio: round(theme.milliseconds / plain.milliseconds) },
})
const scheme = await page.evaluate(() => (globalThis as unknown as RecolourPage).newScheme())
console.log(`A vivid scheme of a new seed takes ${round(scheme)} ms before that, once.`)

async function measure(change: Change) {
  const before = await busyTime(devTools)
  // The function runs in the page and can't see variables of this script, so both values are
  // passed as its argument.
  const late = await page.evaluate(
    ([name, count]) => (globalThis as unknown as RecolourPage).recolour(name, count),
    [change, frames] as const,
  )
  // If busy time grows by 500 ms over the 200 frames, one change costs 2.5 ms.
  const milliseconds = round(((await busyTime(devTools)) - before) / frames)
  return { milliseconds, 'late frames': `${late} of ${frames}` }
}
