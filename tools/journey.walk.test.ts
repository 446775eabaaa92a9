/*
 * Leads one person from signing up to signing out, with a purchase, a connection and a restart in
 * between. The steps and their checks stand once, in a shared function, and two tests run it: by
 * keyboard on the program as the command starts it, and by remote control on the surroundings that
 * the walk helper gives. What differs between them is passed in, such as where the mailed code is
 * read and how the app restarts. The steps build on each other, so their order matters: the plan
 * needs the account, and the restart must find the line chosen before.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../host/core/testing/test-core.ts'
import { temporaryFolder } from '../host/testing/test-device.ts'
import { mailProgramme } from '../service/sign-in/mail.ts'
import { App } from './testing/app.ts'
import { openBrowser } from './testing/browser.ts'
import { keyboard, remoteControl } from './testing/hands.ts'
import { isNotCutOff, start } from './testing/start-command.ts'
import { giveFreePort, walk } from './testing/walk.ts'

const email = 'ann@home.test'
const password = 'a long secret'

test('a person goes the whole way, by keyboard alone', async () => {
  const dataFolder = temporaryFolder()
  // Comes before the start, which learns of the port only through this folder.
  const port = await giveFreePort(dataFolder)
  const { context, errors } = await openBrowser({ viewport: { width: 420, height: 860 } })
  const page = await context.newPage()
  const today = await start(dataFolder)
  await page.goto(today.address)
  await goTheWholeWay({
    page,
    app: new App(page, keyboard),
    port,
    // The dot doesn't match a line break, so the six digits must stand on the same line as the
    // address.
    mailedCode: () => today.printed(/^Mail to ann@.*?(\d{6})/m),
    async followLink() {
      // The tab opens some time after the press. Pages are listed in the order they were opened,
      // so the second is the new one.
      await expect.poll(() => context.pages().length, { message: 'The app opens a tab' }).toBe(2)
      return context.pages()[1]!
    },
    async restart() {
      today.program.kill('SIGINT')
      // Both runs use the same folder, so the first must have ended before the next one starts.
      await today.ended
      await page.goto((await start(dataFolder)).address)
    },
  })
  expect(errors.filter(isNotCutOff)).toEqual([])
})

// Not started by the command, which has no option for a television.
test('a person goes the whole way by remote control, and waits for nothing that moves', async () => {
  const walked = await walk({ hands: remoteControl, reducedMotion: 'no-preference' })
  const mailedCode = async () => walked.service.use(mailProgramme).codeFor(email)
  await goTheWholeWay({ ...walked, mailedCode })
})

interface Surroundings {
  page: Page
  app: App
  /** The core's port. */
  port: number
  mailedCode: () => Promise<string>
  followLink: () => Promise<Page>
  restart: () => Promise<void>
}

async function goTheWholeWay({ page, app, port, mailedCode, followLink, restart }: Surroundings) {
  const somePage = `http://127.0.0.1:${await echoPage()}/`
  // A function, since the page is fetched three times: connected, after the restart, and after
  // signing out.
  const fetchPage = () => fetchThrough({ protocol: 'http', port }, somePage)

  // Registers.
  await app.press('Sign in')
  await app.press('Create account')
  await app.fill('Email', email)
  await app.press('Send code')
  await app.sees('Verification code sent.')
  await app.fill('Email code', await mailedCode())
  await app.fill('Password', password)
  await app.fill('Confirm password', password)
  await app.tick(/^I have read and agree/)
  await app.press('Create account')

  // Buys a plan.
  await app.goTo('Me')
  await app.press('Store')
  await app.press('Buy now')
  await app.press('Confirm purchase')
  // The payment page gets an App with the default hands, not the keyboard or remote control of the
  // test.
  await new App(await followLink()).press('Pay')
  await page.bringToFront()
  await app.sees('Payment completed.')
  await app.press('Done')
  await app.sees('Basic is activated.')
  await app.press('Done')
  await app.button('Renew').waitFor()
  await app.press('Back')

  // Picks a line, connects, and fetches a page through it.
  await app.openLines()
  await app.press(/^Osaka/)
  await app.press('Back')
  await app.choose('Proxy all traffic')
  await app.connect()
  expect(await fetchPage()).toBe('GET / ')

  // Invites a friend.
  await app.goTo('Me')
  await app.press('Invite friends')
  await app.press('Copy link')
  await app.sees('Copied successfully')
  expect(await app.clipboard()).toMatch(/\/invite\/\?code=\w+$/)
  await app.press('Back')

  // Reads a notice.
  await app.press('Notification center')
  await app.press('Two more cities on the map')
  await app.sees('Zurich and Dubai have opened.')

  // Starts anew, and finds everything as it was.
  await restart()
  // Nobody signs in again here, so the account must have been kept across the restart.
  await app.sees('Plan active')
  await app.button(/^Current line: Osaka/).waitFor()
  await app.connect()
  expect(await fetchPage()).toBe('GET / ')

  // Signs out, which ends the connection.
  await app.goTo('Me')
  await app.sees(email)
  await app.press('Sign out')
  await app.goTo('Connect')
  await app.sees('Signed out')
  // The connection may outlive the words on the screen for a moment, so this asks until a fetch
  // fails. A failure of any kind counts as refused.
  await expect.poll(() => fetchPage().catch(() => 'refused')).toBe('refused')
}
