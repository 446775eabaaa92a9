/*
 * Starts the program by its real command on throwaway data folders, and checks what shows only
 * from outside: who gets in at its address, what it leaves on disk, and how it fails, recovers and
 * ends. Several tests plant files in the folder before the start or read them afterwards. Some
 * start the program a second time on the same folder, and wait for the first run to end before
 * that.
 */
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { echoPage, fetchThrough } from '../host/core/testing/test-core.ts'
import { fakeProgram } from '../host/testing/fake-program.ts'
import { asDataFolder, temporaryFolder } from '../host/testing/test-device.ts'
import { App } from './testing/app.ts'
import { openBrowser } from './testing/browser.ts'
import { isNotCutOff, start } from './testing/start-command.ts'
import { waitTimeoutMs } from './testing/wait-timeout.ts'
import { giveFreePort } from './testing/walk.ts'

test('opens in one window at a time, until Ctrl+C', async () => {
  const { address, program, ended } = await start(temporaryFolder())
  const { context, errors } = await openBrowser({ viewport: { width: 1100, height: 800 } })
  const first = await context.newPage()
  // Pasted over one that doesn't work, the address differs only in its key.
  await first.goto(new URL(address).origin)
  await first.getByText('This address no longer works').waitFor()
  // Taking the errors out of the list keeps this expected one from failing the check at the end of
  // the test.
  expect(errors.splice(0)).toEqual([expect.stringContaining('403')])
  await first.goto(address)
  await first.getByRole('heading', { name: 'Connect' }).waitFor()

  const second = await context.newPage()
  await second.goto(first.url())
  await second.getByRole('button', { name: 'Use it here' }).click()
  await second.getByRole('heading', { name: 'Connect' }).waitFor()
  await first.getByRole('button', { name: 'Use it here' }).waitFor()

  // A new context shares no cookies or storage with the first, so it acts as another browser that
  // has got hold of the address.
  const stranger = await (await context.browser()!.newContext()).newPage()
  await stranger.goto(address)
  await stranger.getByText('This address no longer works').waitFor()
  await stranger.context().close()

  // Closing must not fail in the store, which still uses the app's state.
  const app = new App(second)
  await app.goTo('Store')
  await app.sees('Pay monthly')
  program.kill('SIGINT')
  // Exit code and signal: the program has ended by itself with 0, and wasn't killed by the SIGINT.
  expect(await ended).toEqual([0, null])
  await second.getByText('Torvane VPN is closed').waitFor()
  expect(errors.filter(isNotCutOff)).toEqual([])
})

test('the key of the page is not among the arguments of the browser, which all users can read', async () => {
  const dataFolder = temporaryFolder()
  const opened = join(temporaryFolder(), 'opened')
  // Stands in for the command that opens a browser on Linux, and notes its arguments in a file.
  fakeProgram('xdg-open', `echo "$@" > ${opened}`)
  const { program, ended } = await start(dataFolder, { opensBrowser: true })
  const redirect = join(dataFolder, 'open-torvane.html')
  const address = String(pathToFileURL(redirect))
  // Gives false until the file exists, and the polling goes on. The line break comes from echo.
  await expect.poll(() => existsSync(opened) && readFileSync(opened, 'utf8')).toBe(`${address}\n`)
  // The mask drops the bits for the type of file: 0o100600 becomes 0o600, which lets only the
  // owner read and write.
  expect(statSync(redirect).mode & 0o777).toBe(0o600)

  // The key in the file works once: the second visitor finds a new one.
  for (const heading of ['Connect', 'Torvane VPN is open in another window']) {
    const { context } = await openBrowser()
    const page = await context.newPage()
    await page.goto(address)
    await page.getByRole('heading', { name: heading }).waitFor()
  }
  program.kill('SIGINT')
  await ended
  expect(existsSync(redirect)).toBe(false)
})

test('a person signs in and connects, and the next day too, when another program has the port of the lines', async () => {
  const dataFolder = temporaryFolder()
  const port = await giveFreePort(dataFolder)
  const { address, office, program, ended } = await start(dataFolder)
  const { context, errors } = await openBrowser()
  const page = await context.newPage()
  const app = new App(page)
  await page.goto(address)
  await app.press('Sign in')
  await app.enterLogin('demo', 'wrong')
  await app.sees('is wrong')
  // The capital letter is deliberate: the name must be accepted in either case.
  await app.enterLogin('Demo')
  await app.connect()
  expect(await (await fetch(office)).text()).toContain('3 of 4')
  program.kill('SIGINT')
  await ended

  const { lineProxy } = JSON.parse(readFileSync(join(dataFolder, 'service.json'), 'utf8'))
  // Accepts connections and drops them at once, so a line that still used the old port would fetch
  // nothing.
  await using other = createServer((socket) => socket.destroy())
  // If it can't be had, a program of another test has it, which does as well.
  await once(other.listen(lineProxy.port, '127.0.0.1'), 'listening').catch(() => {})
  await page.goto((await start(dataFolder)).address)
  await app.sees('Plan active')
  await app.connect()
  // The app may say that it is connected while the line is dead. Only a page fetched through it
  // proves that it works.
  const fetched = await fetchThrough(
    { protocol: 'http', port },
    `http://127.0.0.1:${await echoPage()}/`,
  )
  expect(fetched).toBe('GET / ')
  expect(errors.filter(isNotCutOff)).toEqual([])
})

test.each([
  ['that is no JSON', '{"accounts":[{"token":"secret"'],
  ['that only the service can tell from a sound one', '{"accounts":[],"lineProxy":[]}'],
])('a file of the played service %s ends the start in one sentence', (_, damaged) => {
  const dataFolder = asDataFolder(temporaryFolder())
  const file = join(dataFolder, 'service.json')
  writeFileSync(file, damaged)
  const command = ['tools/start.ts', '--no-open', '--data', dataFolder]
  // Blocks until the program ends. One that started in spite of the damaged file would be killed
  // at the timeout, and its status would be null instead of 1.
  const { status, stderr } = spawnSync(process.execPath, command, {
    encoding: 'utf8',
    timeout: waitTimeoutMs,
  })
  // Compares the whole output, so a stack trace beside the sentence would fail the test.
  expect(stderr).toBe(
    `The played service can’t read ${file}: delete that file to let it begin anew.\n`,
  )
  expect(status).toBe(1)
})

test('a start that fails tells why, and begins anew once the data is cleared', async () => {
  const dataFolder = asDataFolder(temporaryFolder())
  // Version 2 is newer than the 1 that the app knows, which makes the launch fail.
  writeFileSync(join(dataFolder, 'preferences.json'), '{"version":2}')
  const { address, ended } = await start(dataFolder)
  const { context } = await openBrowser()
  const page = await context.newPage()
  await page.goto(address)
  await page.getByText('Startup failed').waitFor()

  await page.getByRole('button', { name: 'Copy' }).click()
  await page.getByText('Copied successfully').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(
    /^=== ERROR ===\nNewerDataException: Local data version 2 is newer than 1\.\n\n=== STACK TRACE ===\nNewerDataException: /,
  )

  await page.getByRole('button', { name: 'Clear data' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // The first question must be gone before the next is asked, or its buttons could still be found.
  await page.getByRole('button', { name: 'Cancel' }).waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Clear data' }).click()
  await page.getByRole('button', { name: 'Confirm' }).last().click()
  // No signal was sent: clearing the data makes the program end by itself.
  expect(await ended).toEqual([0, null])

  await page.goto((await start(dataFolder)).address)
  await page.getByRole('heading', { name: 'Connect' }).waitFor()
})

test('keeps what the first version left, and gives up a profile after two crashes', async () => {
  const dataFolder = asDataFolder(temporaryFolder())
  const preferences = join(dataFolder, 'preferences.json')
  const profiles = ['Home', 'Office'].map((label) => ({ id: label, label, autoUpdateDuration: 0 }))
  // The configuration is a JSON text within the JSON file, so it is written, and read back below,
  // in two steps.
  const config = JSON.stringify({ proxiesStyle: {}, profiles, currentProfileId: 'Office' })
  writeFileSync(preferences, JSON.stringify({ config }))
  const { address } = await start(dataFolder)
  const { context } = await openBrowser()

  const open = async () => {
    const page = await context.newPage()
    // Returns once the page begins to arrive. Waiting for it to load could let the launch finish
    // before the crash.
    await page.goto(address, { waitUntil: 'commit' })
    return page
  }
  const crash = async (page: Page) => {
    const devTools = await context.newCDPSession(page)
    // The page dies before it can answer, so the command isn't awaited. The wait for the event
    // begins right after it, with no pause in which the crash could be missed.
    void devTools.send('Page.crash').catch(() => {})
    await page.waitForEvent('crash')
  }
  const first = await open()
  // The crash counts only if the file already says that a launch has begun, so this waits for that
  // note.
  await vi.waitFor(
    () => expect(readFileSync(preferences, 'utf8')).toContain('starting'),
    waitTimeoutMs,
  )
  await crash(first)
  const second = await open()
  // Shows that the first crash was noticed, and that one alone doesn't deselect the profile.
  await second.getByText('Launch did not finish').waitFor()
  await crash(second)

  const third = await open()
  await third.getByText('the profile Office has been deselected').waitFor()
  // Leaving the page during a launch doesn't count as a crash.
  await third.reload()
  await third.getByRole('heading', { name: 'Connect' }).waitFor()
  // This doesn't wait for anything, so it has to come after the heading, when the launch is over.
  expect(await third.getByRole('alertdialog').allTextContents()).toEqual([])

  const { config: kept } = JSON.parse(readFileSync(preferences, 'utf8'))
  expect(JSON.parse(kept)).toMatchObject({ currentProfileId: null })
  // Opened for reading only, since the program is still running on this database.
  using database = new DatabaseSync(join(dataFolder, 'database.sqlite'), { readOnly: true })
  // Only the selection is given up: both profiles are still there, moved from the preferences to
  // the database.
  expect(database.prepare('SELECT label FROM profiles').all()).toEqual([
    { label: 'Home' },
    { label: 'Office' },
  ])
})
