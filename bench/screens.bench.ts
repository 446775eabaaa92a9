// For each tab, page and sheet: from the press on its button until the first frame with its content has been drawn.
import type { Page } from 'playwright-core'
import { runApp } from '../tools/running-app.ts'
import { buttonTo, type Place, tour, type Visitor, visitors } from '../tools/testing/places.ts'
import { nameOf, plainPlacesOf, wide } from './measuring/places.ts'

const aim = 100
/** By place, the milliseconds for each time that it was opened. */
const times = new Map<string, number[]>()

const tabs = visitors
  .flatMap((visitor) => plainPlacesOf(visitor, true))
  .filter(({ by }, index, all) => all.findIndex((other) => other.by === by) === index)
  .map((tab) => ({ ...tab, within: [] }))

// Guests come last, for what no account has opened yet.
const seen = new Set<string>()
for (const visitor of visitors.toReversed()) await visit(visitor, unseenOf(plainPlacesOf(visitor)))
await visit('demo', tabs, true)

const rows = [...times].map(([name, all]) => {
  const [first, again] = [all[0], all.at(-1)].map((time) => Math.round(time ?? Number.NaN))
  return [name, { 'first time, ms': first, 'again, ms': again, 'aim, at most': aim }]
})
console.table(Object.fromEntries(rows))
const missing = [...times].filter(([, all]) => Math.max(...all) > aim)
console.log(`${missing.length} of ${times.size} miss the aim.`)

/** Leaves out places that another visitor has opened, unless they lead further. */
function unseenOf(places: readonly Place[]): Place[] {
  return places.flatMap((place) => {
    const within = unseenOf(place.within ?? [])
    const key = `${nameOf(place)} ${place.shows}`
    if (seen.has(key) && within.length === 0) return []
    seen.add(key)
    return { ...place, within }
  })
}

async function visit(visitor: Visitor, places: Place[], isWide = false): Promise<void> {
  await using cleanUp = new AsyncDisposableStack()
  const { page, app } = await runApp(cleanUp, visitor)
  if (isWide) await page.setViewportSize(wide)
  await page.reload()
  await app.started()
  // A person looks at the first screen before they press anything.
  await page.waitForTimeout(1500)

  const steps = {
    async enter(place: Place) {
      const button = buttonTo(app, place)
      if (await button.getAttribute('aria-current')) return
      const timer = await page.evaluateHandle(timeNextPress)
      await button.click()
      const name = `${isWide ? 'wide' : visitor}: ${nameOf(place)}`
      times.set(name, [...(times.get(name) ?? []), await timer.evaluate(({ time }) => time)])
      if (place.within?.length || place.kind) await settled(page)
    },
    async leave() {
      await app.back()
      await settled(page)
    },
  }
  const andHome = [...places, ...tabs.slice(0, 1)]
  await tour(andHome, steps)
  await tour(andHome, steps)
}

/** Runs in the page. A page whose code is still loading has no text. */
function timeNextPress(): { time: Promise<number> } {
  const shown = () => [...document.querySelectorAll('.route, .tab:not([inert])')]
  const before = new Set(shown())
  const hasCome = () => shown().some((place) => !before.has(place) && place.textContent)
  const pressed = new Promise<Event>((resolve) =>
    addEventListener('pointerup', resolve, { capture: true, once: true }),
  )
  const time = pressed.then(async ({ timeStamp }) => {
    do await new Promise(requestAnimationFrame)
    while (!hasCome())
    await scheduler.postTask(() => {}, { priority: 'user-blocking' })
    return performance.now() - timeStamp
  })
  return { time }
}

async function settled(page: Page): Promise<void> {
  await page.waitForTimeout(50)
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ playState, effect }) =>
          playState !== 'running' || effect?.getTiming().iterations === Infinity,
      ),
  )
}
