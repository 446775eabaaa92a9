// What the connected app does while nobody touches it: on each tab, under another page, and hidden.

import { runApp } from '../tools/running-app.ts'
import { busyTime } from './measuring/busy-time.ts'
import { median } from './measuring/figures.ts'
import { wide } from './measuring/places.ts'

/** Milliseconds from one heartbeat of the app to the next. */
const watchedFor = 3000
await using cleanUp = new AsyncDisposableStack()
const { page, app } = await runApp(cleanUp, 'demo')
const devTools = await page.context().newCDPSession(page)
await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
const counts = await page.evaluateHandle(countFrames)

await app.connect()
const rows = { Connect: await watch() } as Record<string, object>
await app.openLines()
rows['a page over it'] = await watch()
await app.back()
await app.goTo('Me')
rows.Me = await watch()
await page.setViewportSize(wide)
for (const tab of ['Locations', 'Store', 'Connect']) {
  await app.tab(tab).click()
  rows[`${tab}, wide`] = await watch()
}
console.table(rows)

// A browser gives a hidden page no frames. This one only believes that it is hidden, so its requests can be counted.
await page.evaluate(() => {
  Object.defineProperties(document, {
    visibilityState: { value: 'hidden' },
    hidden: { value: true },
  })
  document.dispatchEvent(new Event('visibilitychange'))
})
await page.waitForTimeout(1000)
const before = await counts.evaluate(({ frames }) => frames)
await page.waitForTimeout(2 * watchedFor)
const frames = (await counts.evaluate((now) => now.frames)) - before
console.log(`Hidden: ${frames} frames asked for or changes made (aim: 0)`)

async function watch() {
  await page.mouse.move(0, 0)
  await page.waitForTimeout(2000)
  const unseenBefore = await counts.evaluate(({ unseen }) => unseen)
  // The median of three leaves out the garbage collection that follows a change of page.
  const busy = median([await busyInOneBeat(), await busyInOneBeat(), await busyInOneBeat()])
  return {
    'busy, % (aim: under 1)': Number(((100 * busy) / watchedFor).toFixed(2)),
    'changes unseen (aim: 0)': (await counts.evaluate(({ unseen }) => unseen)) - unseenBefore,
    'moving unseen (aim: 0)': await page.evaluate(countUnseenMotions),
  }
}

async function busyInOneBeat(): Promise<number> {
  const before = await busyTime(devTools)
  await page.waitForTimeout(watchedFor)
  return (await busyTime(devTools)) - before
}

/** Runs in the page. */
function countFrames() {
  const counts = { frames: 0, unseen: 0 }
  const request = requestAnimationFrame
  window.requestAnimationFrame = (draw) => {
    counts.frames++
    return request(draw)
  }
  new MutationObserver((changes) => {
    const elements = changes.map(({ target }) =>
      target instanceof Element ? target : target.parentElement,
    )
    counts.frames += changes.length
    counts.unseen += elements.filter((element) => element?.closest('[inert]')).length
  }).observe(document, { subtree: true, attributes: true, childList: true, characterData: true })
  return counts
}

/** Runs in the page. */
function countUnseenMotions(): number {
  return document
    .getAnimations()
    .filter(({ playState }) => playState === 'running')
    .filter(({ effect }) => (effect as KeyframeEffect).target?.closest('[inert]')).length
}
