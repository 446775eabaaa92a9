import { readdirSync, readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { App } from '../../tools/testing/app.ts'
import { walk } from '../../tools/testing/walk.ts'

/** Kills the core of this data folder, as a machine does that runs out of memory. */
function killCore(dataFolder: string): void {
  const commands = readdirSync('/proc').flatMap((id) => {
    try {
      return /^\d+$/.test(id)
        ? [{ id: Number(id), command: readFileSync(`/proc/${id}/cmdline`, 'utf8') }]
        : []
    } catch {
      return []
    }
  })
  const cores = commands.filter(
    ({ command }) => /core\/main\.ts/.test(command) && command.includes(dataFolder),
  )
  expect(cores).toHaveLength(1)
  for (const { id } of cores) process.kill(id, 'SIGKILL')
}

const breakDown = async (page: Page) => {
  const crashed = page.waitForEvent('crash')
  page.goto('chrome://crash').catch(() => {})
  await crashed
  await page.close()
}

test('a core that ends while no page is open comes back, and the next page shows the connection', async () => {
  const { page, app, port, visit, dataFolder } = await walk({ as: 'demo' })
  const echo = await echoPage()
  const ask = () =>
    fetchThrough({ protocol: 'http', port }, `http://localhost:${echo}/`).catch(({ code }) => code)
  await app.connect()
  const address = page.url()
  await page.close()
  expect(await ask()).toBe('GET / ')
  killCore(dataFolder)
  await expect.poll(ask).toBe('GET / ')
  const next = await visit(address)
  await new App(next).button('Disconnect').waitFor()
})

test('after two launches that were killed, the connection outlasts the next page too', async () => {
  const { page, app, port, service, visit } = await walk({ as: 'demo' })
  const echo = await echoPage()
  const ask = () =>
    fetchThrough({ protocol: 'http', port }, `http://localhost:${echo}/`).catch(({ code }) => code)
  await app.connect()
  const address = page.url()
  await page.close()
  const first = service.next('GET user/getSubscribe').hold()
  const tab = await visit(address)
  await first.arrived
  await breakDown(tab)
  first.release()
  const second = await visit(address)
  await second.getByRole('button', { name: 'Confirm' }).waitFor()
  await breakDown(second)
  expect(await ask()).toBe('GET / ')
  const last = await visit(address)
  await last.getByRole('button', { name: 'Confirm' }).click()
  await new App(last).button('Disconnect').waitFor()
  await new App(last).sees('Plan active')
  expect(await ask()).toBe('GET / ')
  await last.close()
  await new Promise((done) => setTimeout(done, 1000))
  expect(await ask()).toBe('GET / ')
})
