/*
 * Stands a script in for gdbus and checks the number made from its answer.
 */
import { expect, test, vi } from 'vitest'
import { fakeProgram } from '../testing/fake-program.ts'
import { testDevice } from '../testing/test-device.ts'

// 0.2, 0.5 and 1.0 become 0x33, 0x80 and 0xff behind an opaque 0xff.
test.each([
  ['echo "(<<(0.2, 0.5, 1.0)>>,)"', 0xff3380ff],
  ['echo "(<<(-1.0, -1.0, -1.0)>>,)"', undefined],
  ['echo "Error: no such service" >&2; exit 1', undefined],
])('takes from the desktop that answers %j the accent %s', async (script, accent) => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/bus')
  fakeProgram('gdbus', script)
  expect((await testDevice().system.colors()).accent).toBe(accent)
})
