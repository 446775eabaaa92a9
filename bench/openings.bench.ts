// What the app holds after every page and sheet was opened and closed fifty times, beside after the first time.
import type { CDPSession, Page } from 'playwright-core'
import { runApp } from '../tools/running-app.ts'
import { buttonTo, tour, type Visitor, visitors } from '../tools/testing/places.ts'
import { plainPlacesOf } from './measuring/places.ts'

const openings = 50

/**
 * The visitors run at the same time, each in an app of its own.
 */
const results = await Promise.all(visitors.map(visit))
console.table(Object.fromEntries(results.flat()))

async function visit(visitor: Visitor) {
  await using cleanUp = new AsyncDisposableStack()
  const { page, app } = await runApp(cleanUp, visitor)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  // An init script only takes effect in documents that load later, so the reload is needed for the
  // timers to be noted from the start.
  await page.addInitScript(noteTimers)
  await page.reload()
  const devTools = await page.context().newCDPSession(page)

  // Tours the places, opening those without a kind the given number of times, and then reads what
  // the page holds. Places with a kind are clicked once per tour.
  const holdsAfter = async (times: number) => {
    await tour(plainPlacesOf(visitor), {
      async enter(place) {
        const button = buttonTo(app, place)
        // One opening is left for the click below, so that the tour finds the place open and can
        // go on within it. With 49 times, 48 happen here.
        if (!place.kind) await button.evaluate(openAndClose, times - 1)
        await button.click()
        await page.waitForTimeout(300) // Until its requests are answered.
      },
      leave: () => app.back(),
    })
    // Gives closing pages and pending work time to end, so that they aren't taken for something
    // held.
    await page.waitForTimeout(3000)
    return await heldBy(page, devTools)
  }
  // The order matters, as both tours use the same page: the second adds 49 openings to the first,
  // which makes fifty.
  const [once, often] = [await holdsAfter(1), await holdsAfter(openings - 1)]
  return (Object.keys(once) as (keyof typeof once)[]).map((kind) => [
    `${visitor}: ${kind}`,
    { 'after the first (the aim)': once[kind], 'after fifty': often[kind] },
  ])
}

/** Runs in the page, which is much faster than a call for each step. */
async function openAndClose(button: HTMLElement, times: number): Promise<void> {
  const routes = () => document.querySelectorAll('.route').length
  const before = routes()
  const until = async (isSo: () => boolean) => {
    // Waits at least one frame, even if the condition already holds. That is why the call with a
    // constant true below means one more frame.
    do await new Promise(requestAnimationFrame)
    while (!isSo())
  }
  for (let time = 0; time < times; time++) {
    button.click()
    await until(() => routes() > before)
    await until(() => true)
    history.back()
    // The next click has to wait until the route is gone, or the count would already be above its
    // start and the opening would not be awaited.
    await until(() => routes() === before)
  }
}

/** Runs in the page, before the app. */
function noteTimers(): void {
  const running = new Set<number>()
  const page: Window = window
  // The originals are kept before they are replaced, or the wrappers below would call themselves.
  const setTimeout = page.setTimeout.bind(page)
  const setInterval = page.setInterval.bind(page)
  const clearTimeout = page.clearTimeout.bind(page)
  const note = (timer: number) => (running.add(timer), timer)
  // Timeouts and intervals share their ids in a browser, so one function clears both. An id that
  // has already rung or was cleared does nothing.
  const clear = (timer: number) => running.delete(timer) && clearTimeout(timer)
  Object.assign(window, {
    runningTimers: running,
    setTimeout(ring: (...values: unknown[]) => void, delay?: number, ...values: unknown[]) {
      // Removed before the callback runs, so a timer that sets itself again counts as one and not
      // as two.
      const timer: number = setTimeout(() => (running.delete(timer), ring(...values)), delay)
      return note(timer)
    },
    // An interval stays in the set until it is cleared, so a forgotten one shows in the result.
    setInterval: (...values: Parameters<Window['setInterval']>) => note(setInterval(...values)),
    clearTimeout: clear,
    clearInterval: clear,
  })
}

async function heldBy(page: Page, devTools: CDPSession) {
  // Comes first because taking a snapshot collects garbage, so the nodes and listeners counted
  // next are those still in use.
  const heap = await sizeOfValues(devTools)
  const { nodes, jsEventListeners } = await devTools.send('Memory.getDOMCounters')
  const timers = await page.evaluate<number>('runningTimers.size')
  return { 'heap, kB': Math.round(heap / 1000), nodes, listeners: jsEventListeners, timers }
}

/** The heap size in bytes, without what the engine allocates for itself, such as compiled code. */
async function sizeOfValues(devTools: CDPSession): Promise<number> {
  // The snapshot arrives as pieces of one JSON text, in events that come before the command is
  // answered.
  let text = ''
  const collect = ({ chunk }: { chunk: string }) => (text += chunk)
  devTools.on('HeapProfiler.addHeapSnapshotChunk', collect)
  await devTools.send('HeapProfiler.takeHeapSnapshot')
  devTools.off('HeapProfiler.addHeapSnapshotChunk', collect)
  const { snapshot, nodes } = JSON.parse(text)
  const {
    node_fields: fields,
    node_types: [types],
  } = snapshot.meta
  const sizeField = fields.indexOf('self_size')
  let size = 0
  // All nodes lie in one flat array, with a fixed number of fields each. If there are 7 fields and
  // the size is at index 3, the third node starts at 14 and its size is at 17.
  for (let at = 0; at < nodes.length; at += fields.length) {
    // A node's first field is an index into the type names. The pattern also takes joined and
    // sliced strings, but "object" only at the end of a name.
    if (/object$|array|closure|string/.test(types[nodes[at]])) size += nodes[at + sizeField]
  }
  return size
}
