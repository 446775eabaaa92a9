/*
 * Plays both sides of a QR sign-in against a test service: a phone that scans and approves, and a
 * computer that exchanges the code. The shared scan helper signs in, creates the code and waits
 * until the approval has left its loading phase. Each test then disturbs one step, through a
 * failing, lost or held request, an advanced clock or a changed device list, and checks the phase
 * and error that the approval settles on.
 */
import { expect, test, vi } from 'vitest'
import { seedEmail } from '../../../service/accounts.ts'
import type { Service } from '../../../service/service.ts'
import { qrSignInProgramme } from '../../../service/sign-in/qr.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { openAs } from '../testing/open-app.ts'
import { canApprove, qrApprovalProvider } from './approval.ts'

const texts = currentAppLocalizations.value
const statusOperation = 'POST passport/app/qr/scan-status'
const expired = `${texts.platformQrExpired}\n${texts.platformQrExpiredHint}`

/** A phone that has scanned a computer's QR code. Its account allows one more device. */
async function scan(prepare?: (service: Service) => unknown) {
  const { service, state, account } = await openAs('demo')
  const computer = service.use(qrSignInProgramme)
  const code = computer.create({ model: 'Acme Book' })
  // The scan request goes out as soon as the provider is built, so a test that wants to disturb it
  // must do so before the provider is listened to below.
  prepare?.(service)
  // With only setInterval faked, the tests drive the status polling by hand, while the rest runs
  // in real time.
  fakeTimers({ toFake: ['setInterval'] })
  const provider = qrApprovalProvider(1, { qrId: code.qr_id, scanSecret: code.scan_secret })
  state.listen(provider, () => {})
  const approval = state.notifier(provider)
  await expect.poll(() => approval.state.phase).not.toBe('loading')
  // One call moves the clock by a whole polling interval of 2000 ms. The answer arrives
  // asynchronously, so the state returned may still be the old one and callers poll this function.
  const later = () => {
    vi.advanceTimersByTime(2000)
    return approval.state
  }
  const owner = service.accounts.get(seedEmail('demo'))
  return { service, account, owner, approval, later, exchange: () => computer.exchange(code) }
}

test('when the device limit is reached meanwhile, the person chooses again, and may sign out their own phone', async () => {
  const { service, account, owner, approval, later, exchange } = await scan()
  expect(canApprove(approval.state)).toBe(true)
  // Another sign-in takes the last free place after the scan, so the summary the phone holds is
  // out of date when it confirms.
  service.accounts.signIn(owner, {})
  await approval.confirm()
  const error = texts.platformConfirmNeedsSelect
  expect(approval.state).toMatchObject({ phase: 'ready', error, scan: { model: 'Acme Book' } })

  const own = approval.state.scan!.deviceSummary!.devices.find(({ current }) => current)!.id
  approval.acknowledge(true)
  // An empty selection doesn't contain this phone, so it withdraws the acknowledgement given just
  // before. Selecting the phone again therefore needs a new one.
  approval.select([])
  approval.select([own])
  expect(canApprove(approval.state)).toBe(false)
  approval.acknowledge(true)
  await approval.confirm()
  // Approval alone signs nobody out. The phone keeps its place until the computer exchanges the
  // code.
  expect(owner.devices.map(({ id }) => BigInt(id))).toContain(own)
  exchange()
  await expect.poll(later).toMatchObject({ phase: 'done' })
  expect(account.state).toMatchObject({ session: null, code: null })
})

test('a failed poll shows until the next good one, and the person can still cancel', async () => {
  const { service, approval, later } = await scan()
  await approval.confirm()
  void service.next(statusOperation).fail()
  later()
  await expect.poll(() => approval.state.error).toBe('The service has failed.')
  await expect.poll(later).toMatchObject({ phase: 'approved', error: null })
  await approval.cancel()
  expect(later()).toMatchObject({ phase: 'cancelled', error: null })
})

test.each([
  ['the computer never comes', expired],
  ['the phone is signed out', texts.platformQrInvalidatedHint],
])('polling ends when %s', async (_, error) => {
  const { service, owner, approval, later, exchange } = await scan()
  await approval.confirm()
  // Advancing by 301 takes the code past its expiry. Emptying the device list signs the phone out
  // on the service's side, which invalidates the code.
  if (error === expired) service.clock.advance(301)
  else owner.devices = []
  await expect.poll(later).toMatchObject({ phase: 'failed', error })
  expect(exchange).toThrow('no longer valid')
})

test('an approval or refusal whose answer is lost has arrived all the same', async () => {
  const { service, approval, later, exchange } = await scan()
  // The service handles the request but its answer never arrives, so the approval has to learn the
  // result from the status request that follows.
  void service.next('POST user/devices/qr/confirm').lose()
  await approval.confirm()
  expect(approval.state).toMatchObject({ phase: 'approved', work: null, error: null })
  exchange()
  await expect.poll(later).toMatchObject({ phase: 'done' })

  const refused = await scan()
  void refused.service.next('POST user/devices/qr/cancel').lose()
  await refused.approval.cancel()
  expect(refused.approval.state).toMatchObject({ phase: 'cancelled', work: null, error: null })
})

test('a refusal that comes too late doesn’t count as a failure', async () => {
  const { service, approval, later, exchange } = await scan()
  await approval.confirm()
  // Holding the refusal lets the computer finish first. When the refusal is released, the phase is
  // already done and must stay so.
  const refusal = service.next('POST user/devices/qr/cancel').hold()
  const cancelled = approval.cancel()
  exchange()
  await expect.poll(later).toMatchObject({ phase: 'done' })
  refusal.release()
  await cancelled
  expect(approval.state).toMatchObject({ phase: 'done', error: null })
})

test('an approval that fails can be tried again', async () => {
  const { service, approval } = await scan()
  void service.next('POST user/devices/qr/confirm').fail()
  await approval.confirm()
  const error = 'The service has failed.'
  // The status request after the failure finds no approval, so the phase stays ready, the error is
  // kept and the button is free again.
  expect(approval.state).toMatchObject({ phase: 'ready', work: null, error })
  await approval.confirm()
  expect(approval.state).toMatchObject({ phase: 'approved', error: null })
})

test.each(['confirm', 'cancel'] as const)(
  '%s after the code has expired ends it',
  async (press) => {
    const { service, approval } = await scan()
    service.clock.advance(301)
    await approval[press]()
    expect(approval.state).toMatchObject({ phase: 'failed', work: null, error: expired })
  },
)

test('a scan without an answer is a failure', async () => {
  const { approval } = await scan((service) => service.next('POST user/devices/qr/scan').lose())
  expect(approval.state).toMatchObject({ phase: 'failed', error: texts.platformRequestFailed })
})
