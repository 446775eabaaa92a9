/*
 * Walks through the whole app to show that an excluded program bypasses the proxy line. The line
 * in use refuses connections, and curl, registered here as an app named Fetcher, asks for a local
 * page before and after the restart.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import { bareMachine } from '../../../host/apps/testing/install.ts'
import { echoPage, fetchThrough } from '../../../host/core/testing/test-core.ts'
import { walk } from '../../../tools/testing/walk.ts'

test('a person keeps an app out, and from the restart on it goes past the line', async () => {
  const { install, write } = bareMachine()
  const Icon = write('icon.svg', '<svg xmlns="http://www.w3.org/2000/svg" style="fill: red"/>')
  install('fetcher', { Name: 'Fetcher', Exec: 'curl %u', Icon })
  install('notes', { Name: 'Notes' })
  const { app, page, port } = await walk({ as: 'demo' })
  await page.getByText('Proxy all traffic').first().click()
  // This line refuses every connection, so a request that succeeds has bypassed it.
  await app.openLines()
  await app.press(/^Toronto/)
  await app.back()
  await app.connect()
  await page.setViewportSize({ width: 860, height: 420 })
  await app.goTo('Me')
  await app.press('Advanced settings')
  await app.press('App access control')
  await expect
    .poll(() => page.evaluate('document.querySelector(".packages img")?.naturalWidth'))
    .toBe(192)

  await app.press('Turn on')
  await app.press('Search')
  await page.keyboard.type('fetch')
  await app.seesNo('Notes')
  // Only the rows found by the search are selected, here Fetcher alone.
  await app.press('Select all')
  await app.sees('1 selected')
  // A phone that is turned upright keeps the search, and what is not saved yet.
  await page.setViewportSize({ width: 420, height: 860 })
  await page.getByRole('navigation').waitFor({ state: 'hidden' })
  expect(await page.getByRole('searchbox').inputValue()).toBe('fetch')
  // The first step back closes the search and keeps the page. The second one leaves it, and so
  // asks about the unsaved change.
  await app.back()
  await app.sees('Notes')
  await app.sees('1 selected')
  await app.back()
  await app.press('Confirm')
  await app.seesNo('Fetcher')

  const address = `http://localhost:${await echoPage()}/`
  // curl heeds `-q` only as the first argument. It keeps a personal configuration from changing
  // the request.
  const curl = ['-q', '--noproxy', '', '-x', `127.0.0.1:${port}`, address]
  // A failed run becomes text too, so it can be compared like an answer.
  const ask = () => promisify(execFile)('curl', curl).then(({ stdout }) => stdout, String)
  // Saved, but not yet in force.
  expect(await ask()).not.toBe('GET / ')
  await page.getByText('VPN settings changed').click()
  await expect.poll(ask).toBe('GET / ')
  // The test's own process isn't excluded, so its request still meets the refusing line.
  expect(await fetchThrough({ protocol: 'http', port }, address)).toMatch('refused')
})
