/*
 * Checks that a part of the app that throws while it is drawn takes down nothing around it.
 * `breakTexts` makes chosen texts throw when they are written to the page, and the test then
 * visits a card, a page and two dialogs that contain them. At the end, the person must still be
 * able to disconnect and sign out.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

/** From the next load of the page on, drawing any of these texts fails. */
async function breakTexts(page: Page, texts: readonly string[]) {
  // The script runs before the page's own scripts, but only from the next navigation on, hence the
  // reload in the test.
  await page.addInitScript((broken) => {
    const textContent = Object.getOwnPropertyDescriptor(Node.prototype, 'textContent')!
    Object.defineProperty(Node.prototype, 'textContent', {
      ...textContent,
      set(text: string) {
        // Only the exact text breaks. 'Domain' throws while 'Domain routing' is still drawn, which
        // the test needs in order to press it.
        if (broken.includes(text)) throw new Error(`Broken: ${text}`)
        textContent.set!.call(this, text)
      },
    })
  }, texts)
}

test('what can’t be drawn costs only itself: the person goes on, disconnects and signs out', async () => {
  const { page, app, errors } = await walk({ as: 'demo' })
  await app.connect()
  await breakTexts(page, ['Premium', 'Exit proxy', 'Domain', 'Remove this device?'])
  await page.reload()
  const failure = page.getByText(/could not be|Startup failed/)
  // The locator also matches a failed startup, so the exact text proves that only a part failed.
  // As `textContent` rejects several matches, it also proves that there is just one failure.
  expect(await failure.textContent()).toBe('This could not be shown.')

  await app.goTo('Me')
  await app.press('Proxy chain')
  await app.sees('This page could not be loaded.')
  // Retrying can't succeed, since the text stays broken. The page has to remain usable after a
  // second failure.
  await app.press('Retry')
  await app.hasFocus()
  await app.press('Back')
  await app.press('Domain routing')
  await app.press('Add domain')
  await app.sees('This page could not be loaded.')
  await app.press('Close')
  await app.press('Back')
  await app.press(/^Devices/)
  await app.press(/^Remove: /)
  await page.getByRole('alertdialog', { name: 'This could not be shown.' }).waitFor()
  await app.press('Close')
  await app.press('Back')

  await app.goTo('Connect')
  await app.press('Disconnect')
  await app.sees('Disconnected')
  await app.goTo('Me')
  await app.press('Sign out')
  await app.button('Sign in').waitFor()
  // Only the errors thrown on purpose are tolerated.
  expect(errors.splice(0).filter((error) => !error.includes('Broken: '))).toEqual([])
})
