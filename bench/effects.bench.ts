// What glass and goo cost: late frames of a list that scrolls below a dock, script time of goo, and a menu's animation.

import type { Page } from 'playwright-core'
import { launchChromium } from '../tools/chromium.ts'
import type { Dock, EffectsPage, Goo } from './effects.page.tsx'
import { median } from './measuring/figures.ts'
import { loadPage } from './measuring/load-page.ts'

const frames = 120
const rounds = 5

// The launch is awaited with using, so the browser is also disposed of if a measurement throws.
await using browser = await launchChromium()
const page = await browser.newPage({ viewport: { width: 390, height: 800 } })
// React looks for the hook once, while its own script loads, so the counter has to be there first.
// loadPage adds tags to the page that is already open and doesn't navigate, so the global is still
// there when React starts.
await page.evaluate(countCommits)
await loadPage(page, 'bench/effects.page.tsx')
console.table(await measureDocks(page, ['opaque', 'plain blur', 'frost', 'standard', 'ultra']))
console.table({
  'a search pill and two buttons': await measureGoo(page, 'pills'),
  'the same of glass': await measureGoo(page, 'glass pills'),
  'a menu and its drop': await measureGoo(page, 'menu'),
})
console.table(await measureMenus(page, ['opaque', 'frost', 'standard', 'ultra']))

/** Measures the docks by turns, so that other load on the machine affects them alike. */
async function measureDocks(page: Page, docks: readonly Dock[]) {
  // A Map keeps the order of its keys, so each round visits the docks in the order given and the
  // results appear in that order too.
  const late = new Map(docks.map((dock) => [dock, [] as number[]]))
  for (let round = 0; round < rounds; round++) {
    for (const [dock, counts] of late) {
      counts.push(
        await page.evaluate(
          ([name, count]) => (globalThis as unknown as EffectsPage).scrollBelow(name, count),
          [dock, frames] as const,
        ),
      )
    }
  }
  const figures = (counts: number[]) => ({
    [`late of ${frames} frames`]: median(counts),
    'in each round': counts.join(' '),
  })
  return Object.fromEntries([...late].map(([dock, counts]) => [dock, figures(counts)]))
}

async function measureGoo(page: Page, goo: Goo) {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable')
  const scriptTime = async () => {
    const { metrics } = await devTools.send('Performance.getMetrics')
    // The metric is a running total in seconds, so only the difference of two readings means
    // anything.
    return 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value
  }
  await page.evaluate((name) => (globalThis as unknown as EffectsPage).showGoo(name), goo)
  // Read after showGoo, so that rendering the scene and letting it settle aren't charged to the
  // movement.
  const before = await scriptTime()
  await page.evaluate((count) => (globalThis as unknown as EffectsPage).moveGoo(count), frames)
  // If the total grew by 60 ms over the 120 frames, this prints 0.50 ms.
  return { 'script in a frame': `${(((await scriptTime()) - before) / frames).toFixed(2)} ms` }
}

async function measureMenus(page: Page, glasses: readonly Dock[]) {
  const results = new Map(
    glasses.map((glass) => [glass, [] as { late: number; commits: number }[]]),
  )
  for (let round = 0; round < rounds; round++) {
    for (const [glass, runs] of results) {
      runs.push(
        await page.evaluate(
          (name) => (globalThis as unknown as EffectsPage).morphMenu(name),
          glass,
        ),
      )
    }
  }
  // Each round stays visible here instead of a median, as a stray commit in one round would vanish
  // from a median.
  return Object.fromEntries(
    [...results].map(([glass, runs]) => [
      `menu, ${glass}`,
      {
        'late frames in each round': runs.map(({ late }) => late).join(' '),
        'drawn by React in the morph': runs.map(({ commits }) => commits).join(' '),
      },
    ]),
  )
}

function countCommits(): void {
  const page = globalThis as unknown as Record<string, unknown> & { commits: number }
  page.commits = 0
  page.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    // React keeps the returned number as the id of its renderer and passes it to later calls of
    // the hook.
    inject: () => 1,
    // React calls this after each commit of a root, and morphMenu reads the total.
    onCommitFiberRoot: () => page.commits++,
  }
}
