/*
 * Walks through the app as the account "unlimited", first sending a request through a line, then
 * comparing the delays shown after a restart with what `freshLines` sets.
 */
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { walk } from '../../tools/testing/walk.ts'

test('the lines answer their tests without internet, also where all traffic takes them', async () => {
  const { page, app, port, restart } = await walk({ as: 'unlimited' })
  await app.sees(/Delay \d+ ms/)
  await page.getByText('Proxy all traffic').first().click()
  await app.connect()
  const address = `http://127.0.0.1:${await echoPage()}/`
  expect(await fetchThrough({ protocol: 'http', port }, address)).toBe('GET / ')

  await restart()
  await app.openLines()
  await app.button(/^Automatic.* \d+ ms$/).waitFor()
  // São Paulo answers after 680 ms, so 600 to 9999 passes.
  await app.button(/^São Paulo.* ([6-9]\d\d|\d{4}) ms$/).waitFor()
  await app.button(/^Toronto.* Failed$/).waitFor()
  await app.button(/^Mumbai.* Timeout$/).waitFor()
})
