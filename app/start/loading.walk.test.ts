import { build, type Rolldown } from 'vite'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

/** Of the store, only the top of its room is needed: the plans, and the buttons that lead there. */
const forLater =
  /\/(app\/(invite|agent|web|support|account\/scan|store\/[^/]+)|kit\/glass\/drawing|node_modules\/qr)\//

test('the script of the start holds nothing that only later pages need', async () => {
  const built = await build({ logLevel: 'silent', build: { write: false, minify: false } })
  const chunks = (built as Rolldown.RolldownOutput).output.filter((file) => file.type === 'chunk')
  const start = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith('/main.tsx')))!
  expect(start.imports).toEqual([])
  expect(start.moduleIds.filter((id) => forLater.test(id))).toEqual([])
})

test('the start fetches one script and one style sheet, and the pages come when the app is idle', async () => {
  const { page, app } = await walk({ as: 'demo' })
  await page.addInitScript(`{
    const idle = new Promise((resolve) => (window.becomeIdle = resolve))
    window.requestIdleCallback = (callback) => idle.then(callback)
  }`)
  const fetched = () =>
    page.evaluate<string[]>(`performance.getEntriesByType('resource')
      .map(({ name }) => name.replace(/^.*\\/|-.{8}(?=\\.\\w+$)/g, ''))
      .filter((name) => !/\\.woff2$|\\.worker\\.js$/.test(name))`)
  await page.reload()
  await app.sees('Plan active')
  expect(await fetched()).toHaveLength(2)

  await page.evaluate('becomeIdle()')
  // Only the Me tab knows of this one.
  await expect.poll(fetched).toContain('about-view.js')
})
