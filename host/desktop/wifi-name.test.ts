/*
 * Runs `readWifiName` against a fake nmcli that says "oui" in a French environment. The colon in
 * the name must survive too.
 */
import { expect, test, vi } from 'vitest'
import { fakeProgram } from '../testing/fake-program.ts'
import { readWifiName } from './wifi-name.ts'

test('finds the network in use, whatever language the desktop speaks', async () => {
  fakeProgram(
    'nmcli',
    `case "\${LANGUAGE:-$LC_ALL}" in fr*) yes=oui ;; *) yes=yes ;; esac
    printf '%s\\n' 'no:Next door' "$yes:Café: upstairs"`,
  )
  vi.stubEnv('LANGUAGE', 'fr')
  expect(await readWifiName()).toBe('Café: upstairs')
})
