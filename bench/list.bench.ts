// Long lists beside plain ones: the time until they show, the page's work in each frame of a scroll, and the opening
// transition of their page.
import { launchChromium } from '../tools/chromium.ts'
import type { List, ListPage } from './list.page.tsx'
import { busyTime } from './measuring/busy-time.ts'
import { loadPage } from './measuring/load-page.ts'

const frames = 120
/**
 * Pixels per frame. The page's scroll wraps round at the end of the list, so even the largest
 * distance keeps moving.
 */
const speeds = { 'a row each frame': 60, 'a view each frame': 800, 'anywhere each frame': 34_567 }

await using browser = await launchChromium()
console.table({
  '250 plain rows': await measure('plain', 250),
  '5,000 plain rows': await measure('plain', 5000),
  'a long list of 5,000': await measure('long', 5000),
  'a long list of 50,000': await measure('long', 50_000),
})
console.table(
  await measureEntries({
    'an empty page comes in': ['long', 0],
    'one with a long list of 5,000': ['long', 5000],
    'one with 5,000 plain rows': ['plain', 5000],
  }),
)

async function measure(list: List, rows: number): Promise<Record<string, string>> {
  // A new page for each list, so that neither rows nor memory of the previous one weigh on this
  // one.
  const page = await browser.newPage({ viewport: { width: 800, height: 900 } })
  await loadPage(page, 'bench/list.page.tsx')
  const devTools = await page.context().newCDPSession(page)
  // Has to come before the first busyTime, which reads a total that is collected from here on.
  await devTools.send('Performance.enable')

  // The time is taken inside the page, so the trip between the two processes isn't part of it.
  const shown = await page.evaluate(
    ([name, count]) => (globalThis as unknown as ListPage).show(name, count),
    [list, rows] as const,
  )
  const figures = { 'until it shows': `${Math.round(shown)} ms` }
  for (const [speed, pixels] of Object.entries(speeds)) {
    // Lets work left over from rendering or from the previous speed finish, or it would count as
    // work of this scroll.
    await page.waitForTimeout(1000)
    const before = await busyTime(devTools)
    const { late, empty } = await page.evaluate(
      ([count, distance]) => (globalThis as unknown as ListPage).scroll(count, distance),
      [frames, pixels] as const,
    )
    // The total covers all tasks of the page's thread, not only scripts. A growth of 300 ms over
    // 120 frames gives 2.5 ms.
    const busy = ((await busyTime(devTools)) - before) / frames
    Object.assign(figures, { [speed]: `${busy.toFixed(1)} ms, ${late} late, ${empty} empty` })
  }
  await page.close()
  return figures
}

/** Measures the pages by turns, so that other load on the machine affects them alike. */
async function measureEntries(pages: Record<string, readonly [List, rows: number]>) {
  const entries = []
  for (const [name, content] of Object.entries(pages)) {
    const page = await browser.newPage({ viewport: { width: 800, height: 900 } })
    await loadPage(page, 'bench/list.page.tsx')
    // The pages stay open for all rounds, and each sum gathers the results of its own page.
    entries.push({ name, content, page, sum: { late: 0, frames: 0, rows: 0 } })
  }
  for (let round = 0; round < 15; round++) {
    for (const { content, page, sum } of entries) {
      // These frames are those in which the transition ran, as counted by the page, and not the
      // constant above.
      const { late, frames, rows } = await page.evaluate(
        ([list, count]) => (globalThis as unknown as ListPage).enter(list, count),
        content,
      )
      sum.late += late
      sum.frames += frames
      // The most rows seen in any round, while the two other figures add up over all 15.
      sum.rows = Math.max(sum.rows, rows)
    }
  }
  return Object.fromEntries(
    entries.map(({ name, sum }) => [
      name,
      { 'late frames': `${sum.late} of ${sum.frames}`, 'rows drawn meanwhile': sum.rows },
    ]),
  )
}
