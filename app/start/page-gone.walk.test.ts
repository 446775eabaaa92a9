/*
 * Walks through the app in a browser and makes one change to the routing of traffic after another,
 * ending the page right after each by closing, reloading or crashing it. `leaveWith` carries each
 * change: it waits for the former answer, makes the choice, ends the page, asks again while the
 * next launch is held, then lets that launch finish and expects the chosen answer. `tab` and `app`
 * are replaced along the way, and the changes build on the state that earlier ones left, so their
 * order matters.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { echoPage, fetchThrough, freePort, testCore } from '../../host/core/testing/test-core.ts'
import { linesProgramme } from '../../service/lines/programme.ts'
import type { Service } from '../../service/service.ts'
import { App } from '../../tools/testing/app.ts'
import { walk } from '../../tools/testing/walk.ts'

/** The answers to a request through a working route, through a broken one, and from a core that blocks all traffic. */
const [works, fails, held] = ['GET / ', 'refused 502', 'refused 403']

interface Choice {
  what: string
  /** All steps before the last press, which makes the change. */
  prepare?: () => Promise<unknown>
  choose: () => Promise<unknown>
  /**
   * Sends the request whose answer shows which way is in force; if left out, it is a fetch of the
   * local echo page through the app's port.
   */
  ask?: () => Promise<string>
  answers: readonly [former: string, chosen: string]
}

const ends: [string, (page: Page) => Promise<unknown>][] = [
  [
    'is closed',
    async (page) => {
      // Listening starts before closing, because with `runBeforeUnload` the call to `close`
      // doesn't wait until the page is gone.
      const closed = page.waitForEvent('close')
      await page.close({ runBeforeUnload: true })
      await closed
    },
  ],
  // At once, and so that the app can't go back in the history at the same time, which would stop `page.reload()`.
  ['is reloaded', (page) => page.evaluate(() => location.reload())],
  [
    'breaks down',
    async (page) => {
      const crashed = page.waitForEvent('crash')
      // The navigation can fail as the page crashes, so its rejection is swallowed; the crash
      // event is what counts.
      page.goto('chrome://crash').catch(() => {})
      await crashed
      // A crashed page isn't closed yet; closing it makes `leaveWith` visit the address anew.
      await page.close()
    },
  ],
]

test.for(ends)(
  'when the page %s right after a choice, nothing takes the former way',
  async ([, end]) => {
    const { page, port, visit, service, ...first } = await walk({ as: 'demo', prepare: speedUp })
    const address = page.url()
    let { app } = first
    let tab = page
    const [echo, deadPort] = [await echoPage(), await freePort()]
    const exit = await testCore({ rules: ['MATCH,DIRECT'] })
    const fetch = (url: string) => fetchThrough({ protocol: 'http', port }, url)
    const fetchNear = () => fetch(`http://localhost:${echo}/`)

    const leaveWith = async (choice: Choice): Promise<void> => {
      const { what, prepare, choose, ask = fetchNear, answers } = choice
      await prepare?.()
      // Without the former answer first, the later checks could pass although the choice changed
      // nothing.
      await expect.poll(() => ask(), { message: `before ${what}` }).toBe(answers[0])
      // The next page opens, but its launch stops at loading the account.
      const { arrived, release } = service.next('GET user/getSubscribe').hold()
      await choose()
      await end(tab)
      if (tab.isClosed()) tab = await visit(address)
      await arrived
      const meanwhile = await ask()
      release()
      app = new App(tab)
      await app.started()
      await expect.poll(() => ask(), { message: what }).toBe(answers[1])
      // A blocked request is fine while the launch is held, the former way is not: for `[works,
      // fails]`, 502 and 403 pass and `GET / ` doesn't.
      expect([answers[1], held], what).toContain(meanwhile)
    }

    const open = async (...names: (string | RegExp)[]) => {
      await app.goTo('Me')
      for (const name of names) await app.press(name)
    }
    const flip = (name: string) => tab.getByRole('switch', { name }).last().click()
    const leaveWithExit = (what: string, exitPort: number, answers: Choice['answers']) =>
      leaveWith({
        what,
        prepare: async () => {
          await open('Proxy chain', /^Exit proxy/)
          await app.fill('Host', '127.0.0.1')
          await app.fill('Port', `${exitPort}`)
        },
        choose: async () => {
          await app.press('Save')
          await app.sees(`127.0.0.1:${exitPort}`)
        },
        answers,
      })

    await app.connect()
    const routed = service.use(linesProgramme).testHost
    await open('Domain routing', 'Add domain')
    await app.fill('Domain', routed)
    await app.choose('Direct')
    await app.press('Save')
    await leaveWith({
      what: 'deleting a direct route',
      prepare: () => app.press(routed),
      choose: () => app.press('Delete').then(() => app.seesNo(routed)),
      ask: () => fetch(`http://${routed}/`),
      answers: [fails, 'refused 204'],
    })

    await app.openLines()
    await app.press(/^Toronto/)
    await app.back()
    const globalMode = tab.getByRole('radio', { name: 'Proxy all traffic', checked: true })
    // From here to the last exit, each chosen answer is the next former one: works, fails, works,
    // fails, works.
    await leaveWith({
      what: 'sending all traffic through the line',
      choose: () => app.choose('Proxy all traffic').then(() => globalMode.first().waitFor()),
      answers: [works, fails],
    })
    await leaveWith({
      what: 'picking another line',
      prepare: () => app.openLines(),
      choose: () => app.press(/^Tokyo 1/),
      answers: [fails, works],
    })
    await leaveWithExit('adding an exit', deadPort, [works, fails])
    await leaveWithExit('changing the port of the exit', exit.port, [fails, works])
    await leaveWith({
      what: 'closing the port to other devices',
      prepare: () => open('Advanced settings').then(() => flip('Allow LAN')),
      choose: () => flip('Allow LAN'),
      ask: async () => {
        // Another loopback address plays the other device. Only the connection counts: `once`
        // rejects if the socket reports an error, which gives `fails`.
        const device = connect(port, '127.0.0.2')
        const answer = once(device, 'connect').then(
          () => works,
          () => fails,
        )
        return await answer.finally(() => device.destroy())
      },
      answers: [works, fails],
    })
  },
)

/** Removes the lines' delays, because the launch waits for the delay tests. */
function speedUp(service: Service): void {
  for (const line of service.use(linesProgramme).lines)
    if (line.delay !== 'refusing') line.delay = 0
}
