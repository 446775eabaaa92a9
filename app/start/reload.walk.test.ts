import { test } from 'vitest'
import { walk } from '../../tools/testing/walk.ts'

test('while the service keeps silent, the launch view gives way to a connection that can be ended', async () => {
  const { page, app, service } = await walk({ as: 'demo' })
  await app.connect()
  const { arrived, release } = service.next('GET user/getSubscribe').hold()
  await page.clock.install()
  await page.reload()
  await arrived
  await page.getByRole('status').getByText(/…$/).waitFor()
  await page.clock.fastForward(12_000)
  await app.press('Disconnect')
  await app.button('Disconnect').waitFor({ state: 'detached' })

  // The launch goes on where it was, and opens nothing again.
  release()
  await app.sees('Plan active')
  await app.sees('Disconnected')
})
