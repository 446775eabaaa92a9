/*
 * Checks the loopback pages against a running service: which requests reach a page, that the back
 * office escapes text and changes a switch only on a POST, and which links are turned into
 * loopback addresses.
 */
import { once } from 'node:events'
import { get } from 'node:http'
import { expect, test, vi } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { testService } from '../testing/test-service.ts'

test('lets in nobody who lacks the secret or names another host', async () => {
  const { officeAddress } = await testService()
  const { origin, port } = new URL(officeAddress)
  const statusOf = async (address: string, host?: string) => {
    const [answer] = await once(get(address, host ? { headers: { host } } : {}), 'response')
    return answer.resume().statusCode
  }
  expect(await statusOf(officeAddress)).toBe(200)
  expect(await statusOf(officeAddress, `localhost:${port}`)).toBe(403)
  expect(await statusOf(`${origin}/`)).toBe(403)
  expect(await statusOf(`${origin}/www.torvane.example/zhs/news/`)).toBe(403)
  expect(await statusOf(`${officeAddress}www.torvane.example/zhs/news/`)).toBe(200)
  expect(await statusOf(`${officeAddress}home.test/zhs/news/`)).toBe(404)
  expect(await statusOf(`${officeAddress}[/`)).toBe(404)
})

test('the back office shows no text as markup, and acts only on a POST', async () => {
  const { officeAddress, ask } = await testService()
  await ask('POST passport/comm/sendEmailVerify', { email: '<b>"@home.test' })
  const isCaptcha = async () => (await ask('GET guest/comm/config')).data.is_captcha
  const body = new URLSearchParams({ action: 'setSwitches', is_captcha: 'on' })
  // The same fields in the query of a GET only show the page, so the switch stays 0.
  await fetch(`${officeAddress}?${body}`)
  expect(await isCaptcha()).toBe(0)
  // `fetch` follows the 303 that answers the POST, so this is the page shown afterwards, with the
  // outcome in it.
  const shown = await (await fetch(officeAddress, { method: 'POST', body })).text()
  expect(await isCaptcha()).toBe(1)
  expect(shown).toContain('The switches are saved.')
  expect(shown).toContain('&#60;b&#62;&#34;@home.test')
})

test('links of the played hosts, and only those, lead to its pages', async () => {
  const { officeAddress, pageAt } = await testService()
  const browser = vi.fn(async (_address: string) => true)
  const { links } = testDevice({ pageAt, browser })
  // Near misses: no dot before the domain, the domain followed by another one, the domain as the
  // user name before the host `home.test`, and a scheme other than https.
  for (const other of [
    'https://nottorvane.example/',
    'https://www.torvane.example.home.test/',
    'https://www.torvane.example@home.test/',
    'mailto:help@torvane.example',
  ]) {
    await links.open(other)
    expect(browser).toHaveBeenLastCalledWith(other)
  }

  const log = vi.spyOn(console, 'log').mockReturnValue()
  // When the browser doesn't open, the address is printed instead.
  browser.mockResolvedValue(false)
  await links.open('https://pay.torvane.example/a?b#/c')
  const played = `${officeAddress}pay.torvane.example/a?b#/c`
  expect(browser).toHaveBeenLastCalledWith(played)
  expect(log).toHaveBeenCalledWith(`Open in a browser: ${played}`)
})
