/*
 * Follows several links in a row and checks which code is kept, how a typed code takes precedence,
 * and when the stored one ends.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { platformConfigProvider } from '../../platform/config/load.ts'
import { platformConfig } from '../../platform/testing/test-platform.ts'
import { override } from '../../state/container/container.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { platformInviteStoreProvider } from './invite-store.ts'

afterEach(() => void vi.useRealTimers())

test('credits whoever sent the last invitation, for 30 days', async () => {
  // Only the date is faked, so that real timers still run for whatever is awaited.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { notifier } = await testContainer([override(platformConfigProvider, platformConfig())])
  const invitations = notifier(platformInviteStoreProvider)
  const follow = (query: string) => void invitations.capture(new URL(`torvane://join?${query}`))
  follow('invite_code=first')
  follow('code=%20AB12CD%20&invite_code=other')
  // An empty `code` still hides `invite_code`, so this link changes nothing, and neither does the
  // next, whose 65 characters exceed the limit of 64.
  follow('code=&invite_code=other')
  follow(`code=${'x'.repeat(65)}`)
  const captured = { inviteCode: 'AB12CD', inviteSource: 'global' }
  expect(await invitations.selection(' ')).toEqual(captured)
  expect(await invitations.selection(' typed ')).toEqual({
    inviteCode: 'typed',
    inviteSource: 'form',
  })

  const day = 86_400_000
  // One second before the end the code is still valid; two seconds more put it one second past.
  vi.setSystemTime(Date.now() + 30 * day - 1000)
  expect(await invitations.code()).toBe('AB12CD')
  vi.setSystemTime(Date.now() + 2000)
  expect(await invitations.selection('')).toEqual({})

  follow('code=AB12CD')
  void invitations.clear()
  expect(await invitations.code()).toBeUndefined()
})
