/*
 * Keeps the start small by checking it from two sides. One test builds the app in memory and
 * follows the imports between its chunks, which finds code that a static import has pulled in. The
 * other loads the app in a browser and lists what it really fetches, before and after the page
 * becomes idle.
 */
import { build, type Rolldown } from 'vite'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

/** Modules that the start doesn't need. Of the store, it needs only the buttons that open it. */
const forLater =
  /\/(app\/(invite|agent|web|support|account\/scan|store\/[^/]+)|kit\/glass\/drawing|node_modules\/qr)\/|\/store\/plans\.ts/

test('the scripts of the start hold nothing that only later pages need', async () => {
  const built = await build({ logLevel: 'silent', build: { write: false, minify: false } })
  const chunks = (built as Rolldown.RolldownOutput).output.filter((file) => file.type === 'chunk')
  const start = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith('/main.tsx')))!
  const needed = new Set([start])
  // A set visits entries that are added during the loop, so this also reaches indirect imports: if
  // the start imports A and A imports B, B is added when A's turn comes. Dynamic imports aren't in
  // this list, so lazy chunks stay out.
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk)
  }
  const modules = [...needed].flatMap(({ moduleIds }) => moduleIds)
  // Comparing with an empty list makes a failure name the modules at fault.
  expect(modules.filter((id) => forLater.test(id))).toEqual([])

  const first = chunks.find(({ name }) => name === 'head-start')!
  expect(first.moduleIds.filter((id) => /\/(react|kit)\/|\.tsx$/.test(id))).toEqual([])
})

test('the start fetches a few scripts and one style sheet, and the pages come when the app is idle', async () => {
  const { page, app } = await walk({ as: 'demo' })
  // Holds back idle callbacks until the test calls becomeIdle, or pages could load before the
  // first checks. The script takes effect with the next load, hence the reload below.
  await page.addInitScript(`{
    const idle = new Promise((resolve) => (window.becomeIdle = resolve))
    window.requestIdleCallback = (callback) => idle.then(callback)
  }`)
  // Removes the path and the hash of eight characters: "/assets/about-view-AbC12345.js" becomes
  // "about-view.js". Fonts and workers are left out.
  const fetched = () =>
    page.evaluate<string[]>(`performance.getEntriesByType('resource')
      .map(({ name }) => name.replace(/^.*\\/|-.{8}(?=\\.\\w+$)/g, ''))
      .filter((name) => !/\\.woff2$|\\.worker\\.js$/.test(name))`)
  await page.reload()
  await app.sees('Plan active')
  // The background tasks follow the first frame.
  const atStart = (await fetched()).filter(
    (name) => !/^(background-tasks|common-action)\./.test(name),
  )
  expect(atStart.filter((name) => name.endsWith('.css'))).toHaveLength(1)
  expect(await page.locator('script').count()).toBeLessThanOrEqual(4)
  expect(atStart.filter((name) => /page|view/.test(name))).toEqual([])

  await page.evaluate('becomeIdle()')
  // Only the Me tab imports this lazy page.
  await expect.poll(fetched).toContain('about-view.js')
})
