import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

/** Also after a reload, drawing any of these texts fails. */
async function breakTexts(page: Page, texts: readonly string[]) {
  await page.addInitScript((broken) => {
    const check = (text: unknown) => {
      if (broken.includes(`${text}`)) throw new Error(`Broken: ${text}`)
    }
    const { createTextNode } = Document.prototype
    Document.prototype.createTextNode = function (text) {
      check(text)
      return createTextNode.call(this, text)
    }
    const { set, get } = Object.getOwnPropertyDescriptor(Node.prototype, 'textContent')!
    Object.defineProperty(Node.prototype, 'textContent', {
      get,
      set(text) {
        check(text)
        set!.call(this, text)
      },
    })
  }, texts)
  await page.reload()
}

test('what can’t be drawn costs only itself: the person goes on, disconnects and signs out', async () => {
  const { page, app, errors } = await walk({ as: 'demo' })
  await app.connect()
  await breakTexts(page, ['Premium', 'Exit proxy', 'Domain', 'Remove this device?'])
  const failure = page.getByText(/could not be|Startup failed/)
  expect(await failure.textContent()).toBe('This could not be shown.')

  await app.goTo('Me')
  await app.press('Proxy chain')
  await app.sees('This page could not be loaded.')
  await app.press('Retry')
  await app.hasFocus()
  await page.screenshot({ path: '/tmp/pages-shots/p.png' })
  await app.press('Back')
  await app.press('Domain routing')
  await app.press('Add domain')
  await app.sees('This page could not be loaded.')
  await app.press('Close')
  await app.press('Back')
  await app.press(/^Devices/)
  await app.press(/^Remove: /)
  await app.sees('This could not be shown.')
  await page.waitForTimeout(700)
  await page.screenshot({ path: '/tmp/pages-shots/d.png' })
  await app.press('Close')
  await app.press('Back')

  await app.goTo('Connect')
  await app.press('Disconnect')
  await app.sees('Disconnected')
  await app.goTo('Me')
  await app.press('Sign out')
  await app.sees('Sign in')
  expect(errors.splice(0).filter((error) => !error.includes('Broken: '))).toEqual([])
})
