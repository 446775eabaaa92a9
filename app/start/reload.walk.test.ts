/*
 * Reloads the page of a running connection while the service's answer is held back, moves the
 * clock on by twelve seconds, and disconnects; once the answer comes, the launch has to finish
 * without connecting again.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

test('while the service keeps silent, the launch view gives way to a connection that can be ended', async () => {
  const settings = { appSettingProps: { autoRun: true } }
  const { page, app, service, dataFolder } = await walk({ as: 'demo', settings })
  const stored = () => readFileSync(join(dataFolder, 'preferences.json'), 'utf8')
  // The record is JSON text inside a JSON file, hence parsed twice.
  const stage = () => JSON.parse(JSON.parse(stored()).boot_record).stage
  await app.button('Disconnect').waitFor()
  await expect.poll(stage).toBe('running')
  const { arrived, release } = service.next('GET user/getSubscribe').hold()
  // Installed before the reload, so that the new page's timers run on it.
  await page.clock.install()
  await page.reload()
  await arrived
  await page.getByText(/…$/).waitFor()
  await page.clock.fastForward(12_000)
  await app.press('Disconnect')
  await app.button('Disconnect').waitFor({ state: 'detached' })

  // The launch continues, but must not connect again.
  release()
  await expect.poll(stage).toBe('running')
  await app.sees('Plan active')
  await app.sees('Disconnected')
})
