/*
 * Installs small desktop entries in a temporary folder and compares the programs that
 * `findKeptOut` reports with the expected ones. `machineWith` builds the machine and returns a
 * function that asks with a mode and a list of ids, so that one machine can answer several
 * questions. In commands and in the wrapper script, `~` stands for the temporary folder.
 */
import { relative } from 'node:path'
import { expect, test } from 'vitest'
import { findKeptOut } from './kept-out.ts'
import { bareMachine } from './testing/install.ts'

function machineWith(commands: Record<string, string>, wrapper = '') {
  const { root, write, install } = bareMachine()
  const place = (text: string) => text.replaceAll('~', root)
  // A program is found only if its path resolves, so these files must exist. As they are empty,
  // none of them passes for a shell script.
  for (const name of ['real', 'my app', 'python3', 'flatpak', 'main.py']) write(name, '')
  write('wrapper', place(`#!/bin/sh\n${wrapper}`))
  for (const [id, command] of Object.entries(commands))
    install(id, { Exec: place(command), NoDisplay: String(id.endsWith('handler')) })
  return async (mode: 'acceptSelected' | 'rejectSelected', ...list: string[]) => {
    const paths = await findKeptOut({ enable: true, mode, acceptList: list, rejectList: list })
    // `findKeptOut` also adds each path with the endings `-bin` and `.bin`, which would clutter
    // the expectations.
    return [...paths].map((path) => relative(root, path)).filter((name) => !name.endsWith('bin'))
  }
}

test.for<[command: string, wrapper: string, programs: string[]]>([
  ['env A=1 "~/my app" %U', '', ['my app']],
  ['~/python3 -u ~/main.py', '', ['main.py']],
  ['~/python3 -m server ~/main.py', '', []],
  ['~/python3', '', []],
  ['~/flatpak run org.app', '', []],
  ['sh -c ~/real', '', []],
  ['~/wrapper', 'NAME=real\nLIB=~\n  exec $LIB/$NAME $FLAGS "$@"', ['wrapper', 'real']],
  [
    '~/wrapper',
    'HERE="$(dirname "$(readlink -f "$0")")"\nexec -a "$0" "$HERE/real"',
    ['wrapper', 'real'],
  ],
  ['~/wrapper', '~/my\\ app --check\n~/real \\\n "$@"', ['wrapper', 'real']],
  ['~/wrapper', 'exec ~/python3 "$@"\nexec ~/wrapper', ['wrapper']],
])('knows the programs of %s %j', async ([app, wrapper, programs]) => {
  expect(await machineWith({ app }, wrapper)('rejectSelected', 'app')).toEqual(programs)
})

test('a site in the menu neither takes its browser out, nor loses its protection', async () => {
  const commands = { browser: '~/wrapper %U', site: '~/real --site=bank' }
  // The browser's command is one word without `%U`, so its distance to `real` is 0 + 1 for the
  // wrapper. The site's has an option, which makes 10 + 0. The nearest app decides about a
  // rejection, here the browser.
  const keptOut = machineWith(commands, 'exec ~/real "$@"')
  expect(await keptOut('rejectSelected', 'browser')).toContain('real')
  expect(await keptOut('rejectSelected', 'site')).toEqual([])
  expect(await keptOut('acceptSelected', 'site')).not.toContain('real')
  expect(await keptOut('acceptSelected')).toContain('real')
})

test('an entry that the list hides sends a program past the line only when it was chosen', async () => {
  // For `sh`, the word `-c` is no absolute path of a script, so `app` claims no program at all.
  const commands = { app: 'sh -c "cd ~ && ./real"', 'link-handler': '~/real --link %u' }
  const keptOut = machineWith(commands)
  expect(await keptOut('acceptSelected', 'app')).toEqual([])
  expect(await keptOut('acceptSelected')).toEqual([])
  expect(await keptOut('rejectSelected', 'app')).toEqual([])
  expect(await keptOut('rejectSelected', 'link-handler')).toEqual(['real'])
})
