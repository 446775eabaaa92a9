/*
 * Exercises links in both directions. Outgoing ones go to a fake xdg-open that stands in for the
 * system's opener, and the tests look at what it was started with or how its failure is told.
 * Incoming ones go to a test host, which keeps them until a page follows.
 */
import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { fakeProgram } from '../testing/fake-program.ts'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'
import { connectPage, testHost } from '../testing/test-host.ts'
import { passOn } from './links.ts'

test('opens web and mail addresses, and nothing else', async () => {
  const opened = join(temporaryFolder(), 'opened')
  fakeProgram('xdg-open', `printf '%s\\n' "$@" >> ${opened}`)
  vi.stubEnv('DISPLAY', ':0')
  const { links } = testDevice()
  const secretive = 'https://host.test/?a=$(reboot)&token=secret#"'
  await links.open(secretive)
  await links.open('mailto:help@host.test')
  for (const address of [
    'file:///etc/passwd',
    'javascript:alert(1)',
    'ssh://host.test',
    '--help',
    '/bin/sh',
  ]) {
    await expect(links.open(address), address).rejects.toThrow()
  }
  // The web address arrives as the URL of a file, the mail address as it is. The last empty text
  // follows the final line break, so this also shows that no refused address reached the program.
  const [file = '', ...others] = readFileSync(opened, 'utf8').split('\n')
  expect(others).toEqual(['mailto:help@host.test', ''])
  expect(file, 'all users can read what a program is started with').not.toMatch(/secret|host/)
  expect(statSync(new URL(file)).mode & 0o777).toBe(0o600)
  // Parsing the URL turns the quote into %22, so it can't end the attribute, and the ampersand is
  // escaped for HTML.
  expect(readFileSync(new URL(file), 'utf8')).toContain(
    'content="0; url=https://host.test/?a=$(reboot)&#38;token=secret#%22"',
  )
})

test('says so when nothing opens a link', async () => {
  const { links } = testDevice()
  fakeProgram('xdg-open', 'exit 4')
  for (const display of ['', ':0']) {
    vi.stubEnv('DISPLAY', display)
    vi.stubEnv('WAYLAND_DISPLAY', '')
    await expect(links.open('https://host.test')).rejects.toMatchObject({ kind: 'platform' })
  }
})

test('keeps links for the page, also one from a second start', async () => {
  const host = await testHost({ link: 'torvane://first' })
  const address = host.pageAddress()
  await passOn('torvane://second', address)
  // A page address lets in one connection only. It was used up by the second link, so each later
  // connection asks the host for a new one.
  await expect(passOn('torvane://late', address)).rejects.toThrow('did not take the link')
  const { device } = await connectPage(host.pageAddress())
  const told: string[] = []
  // This stays pending while the page listens, so it isn't awaited.
  device.links.follow((link) => told.push(link), new AbortController().signal).catch(() => {})
  await expect.poll(() => told).toEqual(['torvane://first', 'torvane://second'])
  await passOn('torvane://third', host.pageAddress())
  await expect.poll(() => told.at(-1)).toBe('torvane://third')
})
