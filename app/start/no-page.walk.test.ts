/*
 * Walks through the app in a browser while a core carries real requests, and checks that the
 * connection survives pages that are closed, killed in the middle of a launch, or absent when the
 * core ends. Whether traffic passes is measured apart from the page, by requests through the
 * core's port to a local echo page. Most steps therefore poll, since the host and the core act in
 * their own time.
 */
import { once } from 'node:events'
import { createServer } from 'node:net'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { killCore } from '../../host/core/testing/kill-core.ts'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { App } from '../../tools/testing/app.ts'
import { walk } from '../../tools/testing/walk.ts'

/** A person who has connected, and then leaves the page in several ways. */
async function connected() {
  const { page, app, port, visit, ...others } = await walk({ as: 'demo' })
  const echo = await echoPage()
  const address = page.url()
  // A failed request gives its error code instead of throwing, so that a test can wait for
  // ECONNREFUSED just as for an answer.
  const ask = () =>
    fetchThrough({ protocol: 'http', port }, `http://localhost:${echo}/`).catch(({ code }) => code)
  await app.connect()
  return {
    ...others,
    page,
    app,
    port,
    visit: () => visit(address),
    ask,
    answers: (answer: string) => expect.poll(ask).toBe(answer),
  }
}

const works = 'GET / '

/**
 * With runBeforeUnload, page.close does not wait until the page is closed, hence the event. It is
 * awaited from before the call, so it cannot be missed.
 */
async function close(page: Page): Promise<void> {
  const closed = page.waitForEvent('close')
  await page.close({ runBeforeUnload: true })
  await closed
}

/**
 * Ends the page without its unload handlers, unlike close. The navigation itself cannot succeed,
 * so its error is ignored.
 */
async function killBrowser(page: Page): Promise<void> {
  const crashed = page.waitForEvent('crash')
  page.goto('chrome://crash').catch(() => {})
  await crashed
  await page.close()
}

test('a core that ends while no page is open comes back, and the next page shows the connection', async () => {
  const { page, visit, dataFolder, answers } = await connected()
  await close(page)
  await answers(works)
  killCore(dataFolder)
  // Seeing the refusal first proves that the core was down; the next answer then comes from the
  // one that was brought back.
  await answers('ECONNREFUSED')
  await answers(works)
  await new App(await visit()).button('Disconnect').waitFor()
})

test('after two launches that were killed, the connection outlasts the next page too', async () => {
  const { page, visit, service, ask } = await connected()
  await close(page)
  // Holding this request keeps a launch unfinished, so the page can be killed at a known point. It
  // has to be set up before the visit.
  const launch = () => service.next('GET user/getSubscribe').hold()
  const firstLaunch = launch()
  const first = await visit()
  await firstLaunch.arrived
  await killBrowser(first)
  firstLaunch.release()
  const second = await visit()
  await second.getByText('Launch did not finish').waitFor()
  await killBrowser(second)
  const third = await visit()
  await third.getByText('Crash detected').waitFor()
  const app = new App(third)
  await app.press('Confirm')
  await app.button('Disconnect').waitFor()
  await app.sees('Plan active')
  await close(third)
  // Now the host has sent the calls that the closed page has left, and the next page has sent none yet.
  const lastLaunch = launch()
  await visit()
  await lastLaunch.arrived
  // The page is open but stuck in its launch, so this answer does not depend on anything the page
  // does after it.
  expect(await ask()).toBe(works)
  lastLaunch.release()
})

test('where other devices can’t have the port, the connection goes on for this one', async () => {
  const { page, app, port, visit, answers } = await connected()
  await using other = createServer()
  await once(other.listen(port, '127.0.0.2'), 'listening')
  await app.goTo('Me')
  await app.press('Advanced settings')
  const lan = page.getByRole('switch', { name: 'Allow LAN' })
  await lan.click()
  await app.sees('Allow LAN was turned off')
  await expect.poll(() => lan.isChecked()).toBe(false)
  await answers(works)

  // This time the page closes right after the click, so the next page has to report that the
  // setting was turned off.
  await lan.click()
  await close(page)
  await answers(works)
  const next = new App(await visit())
  await next.sees('Allow LAN was turned off')
  await next.button('Disconnect').waitFor()
  await answers(works)
})
