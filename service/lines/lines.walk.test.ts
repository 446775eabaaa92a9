import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { walk } from '../../tools/testing/walk.ts'

test.each(['Smart routing', 'Proxy all traffic'])(
  'with "%s", the lines answer their tests without internet and carry traffic',
  async (mode) => {
    const { page, app, port, restart } = await walk({ as: 'demo' })
    await page.getByText(mode).first().click()
    await app.connect()
    const address = `http://127.0.0.1:${await echoPage()}/`
    expect(await fetchThrough({ way: 'http', port }, address)).toBe('GET / ')

    await restart()
    await app.openLines()
    await app.button(/^Automatic.* \d+ ms$/).waitFor()
    await app.button(/^São Paulo.* ([6-9]\d\d|\d{4}) ms$/).waitFor()
    await app.button(/^Toronto.* Failed$/).waitFor()
    await app.button(/^Mumbai.* Timeout$/).waitFor()
    await app.sees('Upgrade to unlock')
  },
)
