/*
 * Drives the app in a browser against a service that the tests control, from the bell and the list
 * to details, pop-ups and system notifications. Each test starts its own `walk`, which hands over
 * the page, helpers for pressing and seeing things, and often the service. `service.next` catches
 * a coming request: `hold` keeps the answer back until `release`, and `fail` refuses it. It has to
 * be called before the step that causes the request, and lets a test decide what happens before
 * the answer.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { Refusal } from '../../service/programme.ts'
import type { Service } from '../../service/service.ts'
import { walk } from '../../tools/testing/walk.ts'

test('a person reads notices and follows where they lead', async () => {
  const { page, app, service, followLink } = await walk({ as: 'demo' })
  const count = page.locator('.notice-bell .count').first()
  await app.sees('Two more cities')
  await expect.poll(() => count.textContent()).toBe('6')

  await app.press('Two more cities on the map')
  await app.sees('Zurich and Dubai have opened.')
  const picture = page.locator('img.notice-picture')
  // `naturalWidth` is 0 until the browser has the picture's data, so this proves that it loaded,
  // not just that the element exists.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(1120)
  await app.press('See all lines')
  await app.sees('Tokyo')
  await app.back()
  // One notice has been read, which takes the count from 6 to 5. It is polled because the change
  // follows the service's answer.
  await expect.poll(() => count.textContent()).toBe('5')

  await app.press('Notification center')
  await app.sees('Planned work')
  await app.back()
  // The second press hits the place where "Mark all read" has just appeared.
  await app.button('Notification center').dblclick({ delay: 80 })
  await app.sees('Planned work')
  // Keeps the answer back during the next two presses: the details and their action must work
  // while the notice isn't yet stored as read.
  const hanging = service.next('POST user/notification/read').hold()
  await app.press('Your traffic report is ready')
  await app.press('Open the report')
  hanging.release()
  await app.sees('External link')
  expect(await page.getByRole('alertdialog').textContent()).not.toContain('verify')
  await app.press('Go')
  await (await followLink()).getByText('Signed in as demo@').waitFor()

  for (const [title, action, heading] of [
    ['All plans side by side', 'View details', 'Plans'],
    ['Planned work', 'Read the news', 'News'],
  ] as const) {
    // Following a link leaves another page in front, so the app's page has to return before the
    // next press.
    await page.bringToFront()
    await app.press(title)
    await app.press(action)
    await app.press('Go')
    await (await followLink()).getByRole('heading', { name: heading }).waitFor()
  }
  await app.press('Do you know all your devices?')
  await app.press('Review devices')
  await app.sees('Office laptop')
  await app.back()

  await app.press('Mark all read')
  await app.button('Mark all read').waitFor({ state: 'detached' })
  // The browser drops the focus when the focused button is removed, so the app has to take it
  // back.
  await app.hasFocus()
  // With nothing unread, the count disappears instead of showing 0.
  await count.waitFor({ state: 'detached' })
})

test('a guest finds what the back office publishes as plain text, and signs in where that is needed', async () => {
  const { page, app, openOffice } = await walk()
  await app.sees('Two more cities')
  const office = (await openOffice()).getByRole('region', { name: 'Notices' })
  await office.getByLabel('Title').fill('<b>Bold</b>')
  await office.getByLabel('Leads to').selectOption('client')
  // No such route exists in the app, so "View details" must end in a message further down.
  await office.getByLabel('Route or address').fill('Nowhere')
  await office.getByRole('button', { name: 'Publish' }).click()
  await office.getByRole('status').waitFor()

  await page.bringToFront()
  await app.press('Notification center')
  // The text is found only if the title appears literally. Read as HTML, it would show "Bold"
  // without the tags.
  await app.press('<b>Bold</b>')
  await app.press('View details')
  await app.sees('Unable to contact the platform')

  await app.press('A gigabyte a day, for nothing')
  await app.press('Go to my account')
  // The action needs an account, so the login comes first and the account page after it.
  await app.enterLogin()
  await app.button('Sign out').scrollIntoViewIfNeeded()
  await app.press('Notification center')
  // After the sign-in the list holds the account's notices, and the offer for guests is gone.
  await app.sees('Do you know all your devices?')
  await app.seesNo('A gigabyte a day')
})

test('notices pop up after a sign-in, a connection and a launch', async () => {
  const { page, app, service, restart } = await walk()
  const popup = (name: string) => page.getByRole('alertdialog', { name })
  // Leaves out dialogs inside an `inert` element, which a person can neither focus nor press.
  const open = page.locator('[role=alertdialog]:not([inert] *)')
  await app.sees('Two more cities')
  await app.signIn('popups')
  const required = popup('Our terms have changed')
  await required.waitFor()
  expect(await required.getByRole('button').allTextContents()).toEqual([
    'View details',
    'Ask us',
    'Got it',
  ])
  // Neither Escape nor a press outside may close a required notice, so its buttons still work
  // afterwards.
  await page.keyboard.press('Escape')
  await page.mouse.click(5, 5)
  await app.press('View details')
  await app.sees('Notification details')
  await app.back()
  // Looking at the details doesn't acknowledge the notice, so the dialog is back on return.
  await required.waitFor()

  // The dialog blocks the whole app, so it must close even if the service refuses the answer or is slow.
  void service.next('POST user/notification/ack').fail(new Refusal(400, 'NO', 'Not now.'))
  await app.press('Got it')
  await app.sees('Unable to contact the platform')
  expect(await open.count()).toBe(0)
  // The service refused the acknowledgement, so the notice pops up again after the reload and can
  // be answered a second time.
  await app.reload()
  const answer = service.next('POST user/notification/ack').hold()
  await app.press('Got it')
  await answer.arrived
  // The request has arrived but its answer is still held, so the dialog must have closed without
  // waiting for it.
  expect(await open.count()).toBe(0)
  answer.release()

  await app.connect()
  await popup('Shown every time').getByRole('button', { name: 'Close' }).click()

  await restart()
  await popup('Shown once').locator('img').waitFor()
  // "Shown once" has been marked as shown, so this launch brings up the daily notice instead.
  await restart()
  await popup('Shown daily').getByRole('button', { name: 'Visit the store' }).click()
  await page.getByRole('heading', { name: 'Store' }).waitFor()
})

test('a notice that arrives late waits until a person has typed what they want', async () => {
  let feed: ReturnType<ReturnType<Service['next']>['hold']> | undefined
  const { page, app } = await walk({
    as: 'demo',
    viewport: { width: 1280, height: 800 },
    async prepare(service) {
      await service.act('publishNotice', { title: 'Late', launch: 'on' })
      // Set up in `prepare`, so that the app's first fetch is the one that is held.
      feed = service.next('GET user/notification/fetch').hold()
    },
  })
  await app.goTo('Locations')
  const search = page.getByRole('searchbox')
  await search.click()
  feed?.release()
  // At 100 ms a key, the 16 characters take about 1.6 seconds, in which the released feed arrives.
  // A dialog that took the focus now would swallow the rest of the text.
  await page.keyboard.type('the nearest line', { delay: 100 })
  expect(await search.inputValue()).toBe('the nearest line')
  // Leaves the text field, after which the waiting notice may pop up.
  await app.goTo('Me')
  await page.getByRole('alertdialog', { name: 'Late' }).waitFor()
})

test('a system notification leads to its notice, which can make the host call nothing on this machine', async () => {
  // Counts connections to a server on this machine, whose address the notice gives for its
  // picture.
  let calls = 0
  const nearby = createServer((socket) => {
    calls++
    socket.destroy()
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void nearby.close())
  await once(nearby, 'listening')
  const { page, app, service } = await walk({ viewport: { width: 1100, height: 800 } })
  await app.sees('Two more cities')
  await page.evaluate(() => {
    class Tapped extends EventTarget {
      static permission = 'granted'
      static requestPermission = async () => 'granted'
      constructor() {
        super()
        // Taps itself in a later task, because the service adds its click listener only after the
        // constructor has returned.
        setTimeout(() => this.dispatchEvent(new Event('click')))
      }
    }
    Object.assign(window, { Notification: Tapped })
  })
  const turn = (visibilityState: string) =>
    page.evaluate((value) => {
      // Without `configurable`, the next call couldn't define the property again with another
      // value.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      Object.defineProperty(document, 'hidden', { value: value === 'hidden', configurable: true })
      document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
    }, visibilityState)
  await app.goTo('Me')
  await page.getByRole('switch', { name: 'System notifications' }).click()

  await turn('hidden')
  // Only a notice published later than the last stored sync is new, so the service's clock has to
  // move on first.
  service.clock.advance(5)
  const picture = `https://127.0.0.1:${(nearby.address() as AddressInfo).port}/`
  await service.act('publishNotice', {
    title: 'Fresh',
    picture,
    type: 'client',
    target: 'connection',
  })
  // Returning to the app causes a fetch. Its answer is held until the page is hidden again, so
  // that the notice arrives while nobody is looking.
  const feed = service.next('GET guest/notification/fetch').hold()
  await turn('visible')
  await feed.arrived
  await turn('hidden')
  feed.release()
  await page.getByRole('heading', { name: 'Fresh' }).waitFor()
  await turn('visible')
  await app.press('View details')
  await app.sees('Sign in to connect')
  await app.back()
  await app.back()

  // Now the list is a page of the very tab to which the notice leads, so it has to close.
  await app.goTo('Connect')
  await app.press('Notification center')
  await app.press('Fresh')
  await app.press('View details')
  // This button belongs to the list, so its absence shows that the list has closed.
  await app.seesNo('Mark all read')
  // The notice has been opened twice by now, and its picture must not have been requested either
  // time.
  expect(calls).toBe(0)
})

test('whoever wants system notifications is asked again at the first press after each start', async () => {
  const { page, app, restart } = await walk({ as: 'demo', viewport: { width: 1100, height: 800 } })
  let questions = 0
  // Returns a number rather than "granted", so to the app each question counts as not allowed.
  await page.exposeFunction('dismiss', () => questions++)
  // Runs anew in each document, so every restart begins with the permission "default".
  await page.addInitScript('Notification = { permission: "default", requestPermission: dismiss }')
  const permit = (permission: string) =>
    page.evaluate((permission) => Object.assign(Notification, { permission }), permission)
  const questionsAt = async (press: () => Promise<void>) => {
    const before = questions
    await press()
    // A round trip to the page, so that a question caused by the press has been counted before the
    // total is read.
    await page.evaluate(() => {})
    return questions - before
  }
  const goTo = (tab: string) => questionsAt(() => app.goTo(tab))

  await restart()
  expect(await goTo('Me'), 'while the switch is off').toBe(0)
  const toggle = page.getByRole('switch', { name: 'System notifications' })
  expect(await questionsAt(() => toggle.click()), 'at the switch').toBe(1)
  expect(await goTo('Connect'), 'after that').toBe(0)
  await restart()
  // With the permission granted, a press neither asks nor uses up this start's question, which is
  // why one is still due below.
  await permit('granted')
  expect(await goTo('Locations'), 'with the permission').toBe(0)
  await permit('default')
  // A press in a text field asks nothing and leaves the question to the next press elsewhere.
  expect(await questionsAt(() => page.getByRole('searchbox').click()), 'in a text field').toBe(0)
  expect(await goTo('Me'), 'after a start').toBe(1)
  expect(await goTo('Connect'), 'at the second press').toBe(0)
})

test('the list offers to ask again after a failure; many alerts fill the bell, and never the strip', async () => {
  const refuse = (service: Service) =>
    service.next('GET guest/notification/fetch').fail(new Refusal(400, 'NO', 'Not now.'))
  let refused: Promise<void> | undefined
  const { page, app, service } = await walk({
    // `void` keeps the promise out of the return value: it settles only with the app's first
    // fetch, which can't happen before `prepare` is done.
    prepare: (service) => void (refused = refuse(service)),
  })
  await refused
  await app.goTo('Me')
  // Refuses the next fetch as well, so that the list opens with the failure.
  void refuse(service)
  await app.press('Notification center')
  await app.sees('Not now.')
  // Together with the notices already there, 95 alerts take the count above 99, where the bell
  // stops counting.
  for (let count = 0; count < 95; count++) {
    await service.act('publishNotice', { title: 'Alert', source: 'system' })
  }
  // Pressing the message itself fetches again.
  await app.press(/^Unable to contact/)
  await app.sees('Planned work')
  await app.back()
  await app.goTo('Connect')
  await app.sees('99+')
  expect(await page.locator('.notice-strip').textContent()).toBe('Two more cities on the map')
})
