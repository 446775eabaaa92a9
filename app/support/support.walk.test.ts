/*
 * Walks through the support in a real browser, from the "Me" page to the chat in its iframe and
 * the console's pages outside the app. Together the tests cover a returning guest, a remote
 * control, a failed start and the sign-in for tickets. Locators look up their element at each use,
 * so one `chat` serves even after the page was closed and opened again.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { remoteControl } from '../../tools/testing/hands.ts'
import { walk } from '../../tools/testing/walk.ts'

test('a guest chats, sends a picture, and is known again', async () => {
  const { page, app } = await walk()
  const chat = page.frameLocator('iframe')
  await app.goTo('Me')
  await app.press('Live chat')
  // The markup must reach the chat as plain text, and the history is searched for the same
  // characters below. `exact` is needed because labels otherwise match on a part of their text.
  await chat.getByLabel('Message', { exact: true }).fill('<b>Slow</b> today')
  await page.keyboard.press('Enter')
  await chat.getByText('This is Mia').waitFor()
  // The wait starts before the click and is awaited after it. Started later, it could miss the
  // event.
  const choosing = page.waitForEvent('filechooser')
  await chat.getByRole('button', { name: 'Send a picture' }).click()
  await (await choosing).setFiles({
    name: 'screen.png',
    mimeType: 'image/png',
    buffer: await page.screenshot(),
  })
  await chat.getByText('Thank you for the picture').waitFor()
  expect(await app.button('Open in browser').count()).toBe(0)

  await app.back()
  // Opens the chat from another page of the app. The greeting and the earlier messages show that
  // the guest was recognised without an account.
  await app.press('About Torvane VPN')
  await app.sees('New lines and planned work')
  await app.press('Live chat')
  await chat.getByRole('heading', { name: 'Welcome back' }).waitFor()
  await chat.getByText('<b>Slow</b> today').waitFor()
  await chat.getByRole('img', { name: 'Your picture' }).waitFor()
})

test('the arrows of a remote control lead into the chat, through it and out again', async () => {
  const { page, app } = await walk({ hands: remoteControl, viewport: { width: 1280, height: 720 } })
  const chat = page.frameLocator('iframe')
  // The function runs in the frame of the control, so `document` is the chat's own for controls
  // inside the iframe and the app's for those outside. It polls because the focus may move some
  // time after the key press.
  const leadsTo = async (key: string, control: Locator) => {
    await page.keyboard.press(key)
    await expect.poll(() => control.evaluate((it) => it === document.activeElement)).toBe(true)
  }
  await app.goTo('Me')
  await app.press('Live chat')
  await chat.getByRole('log').waitFor()
  await remoteControl.reach(page.locator('iframe'))
  await leadsTo('ArrowDown', chat.getByRole('log'))
  await leadsTo('ArrowDown', chat.getByLabel('Send a picture'))
  await leadsTo('ArrowRight', chat.getByLabel('Message', { exact: true }))
  await page.keyboard.type('Hello')
  await leadsTo('ArrowRight', chat.getByRole('button', { name: 'Send', exact: true }))
  await page.keyboard.press('Enter')
  await chat.getByText('This is Mia').waitFor()
  // The focus was last on the send button. From the log, the top control of the chat, one step up
  // has to leave the iframe and reach the first button of the dialog around it.
  await chat.getByRole('log').focus()
  await leadsTo('ArrowUp', page.getByRole('dialog').getByRole('button').first())
})

test('a chat that can’t be had is tried again, or goes on in the browser', async () => {
  // In this wider view the page offers "Open in browser", which the first test expects to be
  // absent.
  const { page, app, service, followLink } = await walk({ viewport: { width: 1000, height: 800 } })
  // Has to be set before the chat opens, since opening it sends the request. It applies to the
  // next request only, so the retry below gets an answer.
  void service.next('POST guest/support/session').fail()
  await app.goTo('Me')
  await app.press('Live chat')
  await app.press('Open in browser')
  const website = await followLink()
  await website.getByLabel('Message', { exact: true }).fill('Hello')
  await website.keyboard.press('Enter')
  await website.getByText('This is Mia').waitFor()

  await app.press('Retry')
  await page.frameLocator('iframe').getByRole('heading', { name: 'Welcome' }).waitFor()
  await app.hasFocus()
})

test('the tickets ask for a sign-in, and open signed in, once', async () => {
  const { app, links, followLink, visit, service } = await walk()
  await app.goTo('Me')
  await app.press('Support tickets')
  await app.enterLogin()
  await expect.poll(() => links).toHaveLength(1)
  const [address = ''] = links
  const tickets = await followLink()
  await tickets.getByRole('heading', { name: 'Support tickets' }).waitFor()
  await tickets.getByText('Signed in as demo@torvane.example').waitFor()
  // The link that signs the person in works once. `followLink` has used it up, so a second visit
  // to the same address is turned away.
  await (await visit(address)).getByText('This link has been used').waitFor()
  await (await visit(`${service.origins.api}/#/plan`)).getByText('Ultimate').waitFor()
})
