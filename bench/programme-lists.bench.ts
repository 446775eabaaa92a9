// The lists of invitations and of commissions with 5,000 records beside 20: the page's work in each frame of a brisk scroll.
import { launchChromium } from '../tools/chromium.ts'
import { busyTime } from './measuring/busy-time.ts'
import { loadPage } from './measuring/load-page.ts'
import type { List, ListsPage } from './programme-lists.page.tsx'

/**
 * Each of the 300 frames scrolls by 30 pixels, 9,000 in all.
 */
const [frames, pixels] = [300, 30]

await using browser = await launchChromium()
// One list and one size after the other, so that the measurements don't compete for the processor.
for (const list of ['invitations', 'commissions'] as const) {
  console.table({
    [`20 ${list}`]: await measure(list, 20),
    [`500 ${list}`]: await measure(list, 500),
    [`5,000 ${list}`]: await measure(list, 5000),
  })
}

async function measure(list: List, records: number) {
  const page = await browser.newPage({ viewport: { width: 400, height: 800 } })
  await loadPage(page, 'bench/programme-lists.page.tsx')
  await page.evaluate(([name, count]) => (globalThis as unknown as ListsPage).show(name, count), [
    list,
    records,
  ] as const)
  // Rows state the size of their whole list, so this waits until the list with the requested
  // number of records is drawn, and fails if it never comes.
  await page.locator(`[aria-setsize="${records}"]`).first().waitFor()
  await page.waitForTimeout(1000)
  const devTools = await page.context().newCDPSession(page)
  // Counts the processor time of the thread instead of time on the clock, so waiting for a busy
  // machine isn't taken for work.
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const before = await busyTime(devTools)
  const late = await page.evaluate(
    ([count, distance]) => (globalThis as unknown as ListsPage).scroll(count, distance),
    [frames, pixels] as const,
  )
  // A growth of 600 ms over the 300 frames gives 2.0 ms.
  const busy = ((await busyTime(devTools)) - before) / frames
  await page.close()
  return { 'work in a frame': `${busy.toFixed(1)} ms`, 'late frames': `${late} of ${frames}` }
}
