/*
 * Checks how the store orders, limits, migrates and repairs the remembered logins. Each test opens
 * its own container, whose configuration names one legacy origin. Some calls are deliberately not
 * awaited: the store runs its tasks one after another, so a later `load` sees their results.
 */
import { expect, test, vi } from 'vitest'
import { platformConfigProvider } from '../../../platform/config/load.ts'
import { platformCredentialKey } from '../../../platform/credentials.ts'
import { platformConfig } from '../../../platform/testing/test-platform.ts'
import { override } from '../../../state/container/container.ts'
import { deviceProvider } from '../../../state/machine/device.ts'
import { testContainer } from '../../../state/testing/test-container.ts'
import { platformLoginStoreProvider } from './login-store.ts'

const formerOrigin = 'https://old.torvane.test'

async function open() {
  // The slash at the end matters: the store reduces a legacy address to its origin, and so arrives
  // at the key that the tests build from `formerOrigin` without a slash.
  const config = platformConfig({ legacy_origins: [`${formerOrigin}/`] })
  const { read, notifier } = await testContainer([override(platformConfigProvider, config)])
  return { keys: read(deviceProvider).keys, store: notifier(platformLoginStoreProvider) }
}

test('remembers who has signed in, and the passwords that they want to be remembered', async () => {
  const { store } = await open()
  // Eleven people and Ann make twelve, but the store keeps ten: Ann and 11 down to 3 remain, while
  // 1 and 2 drop out.
  for (let person = 1; person <= 11; person++) {
    void store.record({ email: `${person}@home.test`, password: null })
  }
  void store.record({ email: ' Ann@home.test ', password: 'secret' })
  const ann = { email: 'Ann@home.test', password: 'secret' }
  const others = [11, 10, 9, 8, 7, 6, 5, 4, 3].map((person) => ({
    email: `${person}@home.test`,
    password: null,
  }))
  expect(await store.load()).toEqual([ann, ...others])

  void store.forgetPassword('ANN@home.test ')
  expect((await store.load())[0]).toEqual({ ...ann, password: null })
  void store.record({ email: 'ann@home.test', password: 'new' })
  expect(await store.load()).toEqual([{ email: 'ann@home.test', password: 'new' }, ...others])
})

test('goes on with the logins of an earlier version, and after a failure', async () => {
  const { store, keys } = await open()
  const former = platformCredentialKey('logins', formerOrigin, 1)
  await keys.write(former, '[{"email":"ann@home.test"}]')
  expect(await store.load()).toEqual([{ email: 'ann@home.test', password: null }])
  expect(await keys.read(former)).toBeUndefined()

  // Only the next write fails. Its error reaches the caller of `record`, yet the queue goes on,
  // and the following load still finds Ann alone.
  vi.spyOn(keys, 'write').mockRejectedValueOnce(new Error('The disk is full'))
  const failing = store.record({ email: 'bob@home.test', password: null })
  await expect(failing).rejects.toThrow('The disk is full')
  expect(await store.load()).toHaveLength(1)
})

test('a damaged login costs no other, and each address counts once', async () => {
  const { store, keys } = await open()
  const others = Array.from({ length: 12 }, (_, person) => ({ email: `${person}@home.test` }))
  // The number, the numeric address and the blank one fall away. The second Ann is a duplicate of
  // the first, whose numeric password becomes null. That leaves Ann and twelve others, cut to ten:
  // Ann and 0 to 8.
  const kept = [
    5,
    { email: 7 },
    { email: ' ' },
    { email: ' Ann@home.test', password: 1 },
    { email: 'ann@home.test', password: 'old' },
    ...others,
  ]
  await keys.write(platformCredentialKey('logins', formerOrigin, 1), JSON.stringify(kept))
  const sound = [{ email: 'Ann@home.test' }, ...others.slice(0, 9)]
  expect(await store.load()).toEqual(sound.map((login) => ({ ...login, password: null })))
})
