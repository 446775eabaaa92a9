/*
 * Drives the app and the back office in a browser, to leave screenshots and printed text for a
 * person to look at. There is one assertion, on an import; otherwise a test fails only when a step
 * throws.
 */
import { expect, test } from 'vitest'
import { walk } from '../tools/testing/walk.ts'
import { signInProgramme } from './sign-in.ts'

test('shots', async () => {
  const { page, app, openOffice, restart, visit } = await walk({
    as: 'demo',
    viewport: { width: 1100, height: 1300 },
  })
  // Takes the whole page, beyond the viewport. A later run overwrites the pictures, as their names
  // are fixed.
  const shot = (p: typeof page, n: string) =>
    p.screenshot({ path: `/tmp/team/scratch/service/${n}.png`, fullPage: true })
  await app.goTo('Lines')
  await page.waitForTimeout(7000)
  await shot(page, 'lines')
  console.log(await page.locator('body').ariaSnapshot())
  const office = await openOffice()
  await office.getByRole('button', { name: 'Save switches' }).click()
  await shot(office, 'office')
  await office.emulateMedia({ colorScheme: 'dark' })
  await office.setViewportSize({ width: 320, height: 700 })
  await shot(office, 'office-n')
  await visit('https://www.torvane.example/nothing')
  await restart()
  await app.connect()
  expect(signInProgramme).toBeDefined()
})
test.each(['demo', 'free', 'expired', 'exhausted', 'noplan', 'unlimited'])('%s', async (as) => {
  const { page, app } = await walk({ as })
  await page.waitForTimeout(1000)
  // Joins the lines of the page, so that each account prints as one line.
  console.log(as, (await page.locator('body').innerText()).replace(/\n+/g, ' | '))
  await app.goTo('Lines')
  await page.waitForTimeout(500)
  console.log(as, (await page.locator('body').innerText()).replace(/\n+/g, ' | ').slice(0, 400))
})
