/*
 * Checks the app listing and the icon copies through the device's app channel. Each test first
 * lays out entries and icons on a bare machine, then calls the channel and compares its answers.
 */
import { symlinkSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { appChannel } from '../../device/channels.ts'
import { testDevice } from '../testing/test-device.ts'
import { bareMachine } from './testing/install.ts'

test('lists the apps as the person’s menu has them', async () => {
  const { root, install } = bareMachine()
  vi.stubEnv('LC_ALL', 'fr_CA.UTF-8')
  install('mail', { Name: 'Of the system' })
  // "fr_CA.UTF-8" is looked up as "fr_CA", then "fr", so `Name[fr]` is found before plain `Name`.
  const mail = install('mail', { 'Name[fr]': 'Mon\\scourrier', 'Name[de]': 'Post' }, 'own')
  // Given in seconds, listed in milliseconds: 5 becomes 5000.
  utimesSync(mail, 5, 5)
  install('removed')
  // The person's own folder is searched first, so this entry claims the id and the shared one
  // stays hidden.
  install('removed', { Hidden: 'true' }, 'own')
  install('site', { Type: 'Link' })
  install('suite/helper', { Name: 'Helper', NoDisplay: 'true' })
  install('sound', { Categories: 'Audio;Settings;' })
  symlinkSync('nowhere', join(root, 'shared/applications/left.desktop'))

  const listed = await testDevice().channels.call(appChannel, 'getPackages')
  // The array must match in length and order: sorted by label, without the removed app, the link
  // entry and the dangling symlink.
  expect(JSON.parse(String(listed))).toMatchObject([
    { packageName: 'suite-helper', system: true },
    {
      packageName: 'mail',
      label: 'Mon courrier',
      system: false,
      internet: true,
      lastUpdateTime: 5000,
    },
    { packageName: 'sound', system: true },
  ])
})

test('gives the page a copy of each icon that it can show', async () => {
  const { write, install } = bareMachine()
  write('shared/icons/hicolor/32x32/apps/org.themed.png', 'small')
  // "scalable" is tried before "32x32", so this one wins.
  write('shared/icons/hicolor/scalable/apps/org.themed.svg', 'drawn')
  write('shared/pixmaps/old.png', 'old')
  const { channels, files } = testDevice()
  // "old.png" loses its ending before the search; an absolute path with another ending than png or
  // svg gives null, though the file exists.
  const cases = [
    ['org.themed', 'drawn'],
    ['old.png', 'old'],
    [write('opt/logo.png', 'own'), 'own'],
    [write('opt/logo.xpm', 'unknown kind'), null],
    ['missing', null],
  ] as const
  for (const [at, [Icon]] of cases.entries()) install(`app${at}`, { Icon })
  for (const [at, [icon, content]] of cases.entries()) {
    const path = await channels.call(appChannel, 'getPackageIcon', { packageName: `app${at}` })
    expect(path && (await files.readText(path as string)), icon).toBe(content)
  }
})
