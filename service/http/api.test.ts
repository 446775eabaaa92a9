/*
 * Asks a test service for operations under trouble and checks the answers. Malformed or oversized
 * bodies must get status 400, and a wrong clock at the start must do no lasting harm. Between
 * them, mishaps queued with `next` before the request hold, fail or lose one answer each.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { testService } from '../testing/test-service.ts'

test('refuses a body that is no JSON object, or too large', async () => {
  const { ask } = await testService()
  // The JSON is valid, so only its size counts: 5,000,000 letters exceed the limit of 4 * 2 ** 20
  // = 4,194,304 bytes.
  const large = JSON.stringify({ email: 'a'.repeat(5e6) })
  for (const body of ['', '{"a":', 'null', '[]', large]) {
    expect(await ask('POST passport/app/login', body)).toMatchObject({ status: 400 })
  }
})

test('a test holds back, loses or fails one answer', async () => {
  const { signIn, next, accounts } = await testService()
  const ask = signIn('demo')
  const demo = accounts.get('demo@torvane.example')
  const revoke = () => ask('POST user/devices/revoke', { device_id: demo.devices[0]?.id })
  const { arrived, release } = next('GET user/devices').hold()
  const late = ask('GET user/devices')
  await arrived

  // Mishaps for one operation are used up in this order: the first revocation fails without
  // running and leaves 3 devices, the second runs and leaves 2 although its answer is lost.
  void next('POST user/devices/revoke').fail()
  void next('POST user/devices/revoke').lose()
  expect([(await revoke()).status, demo.devices.length]).toEqual([500, 3])
  await expect(revoke()).rejects.toThrow('socket hang up')
  expect((await ask('GET user/devices')).data.used).toBe(2)
  // The held answer was serialised before the revocation, so it still tells of 3 devices.
  release()
  expect((await late).data.used).toBe(3)
})

test.each(['1970-01-02', '2048-12-31'])(
  'answers after a start at %s, once the clock is right',
  async (wrong) => {
    // Timers stay real, so that waiting during the start still works.
    fakeTimers({ now: new Date(wrong), toFake: ['Date'] })
    const { ask } = await testService()
    vi.useRealTimers()
    expect(await ask('GET client/health')).toMatchObject({ status: 200 })
  },
)
