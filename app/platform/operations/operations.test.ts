/*
 * Exercises the platform operations end to end: most tests call them against a service started
 * from `document`, while the request tables at the end use a recorder that gives a fixed answer
 * and keeps what was sent. `open` registers one account as a phone and hands out the API, the
 * session and the service's own account object, so a test can change the account on the server
 * side and check what the operations then report. Within a test the steps build on each other,
 * since each sign-in, sign-out or scan changes which sessions and codes still work.
 */
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, testCleanUp, testDevice } from '../../../host/testing/test-device.ts'
import { startService } from '../../../service/service.ts'
import { mailProgramme } from '../../../service/sign-in/mail.ts'
import { Preferences } from '../../common/machine/preferences.ts'
import { PlatformApi } from '../api.ts'
import { platformDeviceProfile } from '../device-profile.ts'
import { installationFields, loadPlatformInstallation } from '../installation.ts'
import { recordingService } from '../testing/recording-service.ts'
import { platformConfig, platformDocument } from '../testing/test-platform.ts'
import { devices, heartbeat, logoutDevice, revokeDevice } from './devices.ts'
import { googleAndroidChallenge, googleChallenge, googleLogin } from './google-sign-in.ts'
import { lineCatalog, lineKeyed } from './line-catalog.ts'
import { checkUpdate, registrationOptions } from './public-information.ts'
import {
  cancelMobileQr,
  cancelQr,
  confirmQr,
  createQrCode,
  exchangeQr,
  type PlatformQrPayload,
  parseQrPayload,
  payload,
  qrScanStatus,
  qrStatus,
  scanQr,
} from './qr-sign-in.ts'
import {
  login,
  PlatformLoginLimit,
  register,
  replaceDevices,
  resetPassword,
  sendEmailCode,
} from './sign-in.ts'
import { downloadSubscription, status, subscription } from './subscription.ts'
import { supportPage } from './support.ts'
import { supportTicketUrl } from './website.ts'

/**
 * Configures both the service and the API's `platformConfig`, so the two agree. The console origin
 * reappears in the ticket URL expected below.
 */
const document = {
  ...platformDocument(),
  support_origin: 'https://support.torvane.test',
  console_origins: ['https://console.torvane.test'],
}
/**
 * Sent as it is with a sign-in, so its model is what the device lists show for the computer.
 */
const laptop = { installation_id: 'laptop', platform: 'linux', model: 'Acme Book' }
const email = 'me@home.test'
/**
 * The spaces belong to the password. The operations trim e-mail addresses and codes, but must send
 * a password unchanged.
 */
const password = ' secret '

/** The service with one account that is signed in on a phone, and a machine that finds it. */
async function open() {
  const cleanUp = testCleanUp()
  const { accounts, use, localOrigins } = await startService(document, cleanUp)
  const folder = temporaryFolder()
  const device = testDevice({ localOrigins, picked: [folder] })
  const api = new PlatformApi(device, platformConfig(document))
  // Pads the address and the returned code with spaces, so the calls succeed only while the
  // operations trim both. The code is looked up under the bare address.
  const askForCode = async () => {
    await sendEmailCode(api, ` ${email} `)
    return ` ${use(mailProgramme).codeFor(email)} `
  }
  // The manufacturer and the model together become "Acme One", the name by which the tests
  // recognise the phone.
  const profile = platformDeviceProfile(
    { sdkLevel: 35, isTelevision: false, manufacturer: 'Acme', model: 'One', systemVersion: '' },
    { version: '1.0.0', buildNumber: '1' },
  )
  const installation = installationFields(
    await loadPlatformInstallation(device.keys, null),
    profile,
  )
  const registration = { email: ` ${email}`, password, installation }
  // The argument is awaited first, so the code has been mailed before the registration is sent.
  const { authData } = await register(api, { ...registration, emailCode: await askForCode() })
  // The service's own record, not a copy read through the API: setting its limit or plan affects
  // the next request.
  const account = accounts.sessionOf(authData).account
  return { api, device, folder, account, session: authData, askForCode }
}

test('a person signs in on another device in the place of the first', async () => {
  const { api, account, session, askForCode } = await open()
  await heartbeat(api, session, 'fingerprint')
  // The phone already takes the only place, so the next correct sign-in is refused.
  account.deviceLimit = 1
  const signIn = (password: string) => login(api, { email, password, installation: laptop })
  // Without its spaces the password is a different one.
  await expect(signIn('secret')).rejects.toMatchObject({
    message: 'The e-mail address or the password is wrong.',
  })
  // Turns the rejection into a value to inspect. Had the sign-in succeeded, the session would land
  // here and fail the check of the code.
  const refusal = await signIn(password).catch((error) => error)
  expect(refusal.code).toBe('DEVICE_LIMIT_EXCEEDED')
  const limit = PlatformLoginLimit.fromJson(refusal.data)
  expect(limit).toMatchObject({ limit: 1, used: 1, devices: [{ model: 'Acme One' }] })

  const ids = limit.devices.map(({ id }) => id)
  // The ticket from the refusal stands in for the credentials, which aren't sent again.
  const { authData } = await replaceDevices(api, limit.loginTicket, ids)
  // Replacing the phone ended its session. A null fingerprint is left out of the request.
  await expect(heartbeat(api, session, null)).rejects.toMatchObject({ sessionEnded: true })
  const summary = await devices(api, authData)
  expect(summary.devices).toMatchObject([{ model: 'Acme Book', current: true, status: 'online' }])
  await logoutDevice(api, authData)
  expect(account.devices).toEqual([])

  const reset = (emailCode: string) =>
    resetPassword(api, { email, password: 'a new one', emailCode })
  await expect(reset('')).rejects.toThrow('The e-mail code is wrong.')
  await reset(await askForCode())
  const { authData: again } = await signIn('a new one')
  // The only device left is the one that asks, so it revokes itself. The fallback satisfies the
  // type of a possibly empty list.
  await revokeDevice(api, again, (await devices(api, again)).devices[0]?.id ?? 0n)
  expect(account.devices).toEqual([])
})

test('a phone lets a computer in that shows it a code', async () => {
  const { api, session } = await open()
  const code = await createQrCode(api, laptop)
  // Takes the text through the QR code's format as a phone would. Only the ID and the scan secret
  // survive, not the poll secret.
  const scanned = parseQrPayload(payload(code)) as PlatformQrPayload
  expect(await scanQr(api, session, scanned)).toMatchObject({
    model: 'Acme Book',
    deviceSummary: { used: 1 },
  })
  // The computer asks with its poll secret; `qrScanStatus` below asks with the phone's scan
  // secret.
  expect(await qrStatus(api, code)).toMatchObject({ state: 'scanned' })
  // Holds just the phone itself, hence `logsOutItself`.
  const revokeDeviceIds = (await devices(api, session)).devices.map(({ id }) => id)
  const choice = { revokeDeviceIds, logsOutItself: true }
  await confirmQr(api, session, scanned, choice)
  expect(await qrScanStatus(api, scanned)).toMatchObject({ state: 'approved' })
  // Confirming signed the phone out, so the calls from here on use the computer's session.
  const { authData } = await exchangeQr(api, code)
  expect((await devices(api, authData)).devices).toMatchObject([{ model: 'Acme Book' }])

  await expect(cancelMobileQr(api, authData, scanned)).rejects.toThrow('signed in already')
  expect(await qrScanStatus(api, scanned)).toMatchObject({ state: 'consumed' })
  // Needs a fresh code, because the first one is consumed by now.
  expect(await cancelQr(api, await createQrCode(api, laptop))).toMatchObject({ state: 'cancelled' })
  await expect(scanQr(api, authData, scanned)).rejects.toThrow('This code is no longer valid.')
})

test('a plan comes with its lines', async () => {
  const { api, device, folder, account, session } = await open()
  expect(await subscription(api, session)).toMatchObject({ free: true, dailyReset: true })
  // Replaces the free plan on the server. The 40 used come back as `d`, and the ID 2 as a bigint.
  account.plan = { id: 2, name: 'Basic', traffic: 100, used: 40, expiresAt: 4_000_000_000 }
  const plan = await subscription(api, session)
  expect(plan).toMatchObject({ email, planId: 2n, name: 'Basic', d: 40, paid: true })
  expect(status(plan)).toBe('active')
  expect(lineKeyed(await lineCatalog(api, session), 'tokyo-1')?.countryCode).toBe('JP')

  const file = join(folder, 'lines')
  // The download must work with the session and also by the URL alone. Both rounds write to the
  // same file.
  for (const asked of [session, null]) {
    await downloadSubscription(api, plan.subscribeUrl, file, {
      userAgent: 'Torvane',
      session: asked,
    })
    await device.files.decodeSubscriptionContent(file, plan.subscribeUrl)
    expect(await device.files.readText(file)).toContain('"name":"Tokyo 1"')
  }
})

test('the support knows a guest again, and a person by their session', async () => {
  const { api, device, session } = await open()
  const preferences = new Preferences(device.preferences)
  const ask = (session: string | null) =>
    supportPage(api, preferences, { session, appVersion: '1.0.0' })
  // The order matters: the same guest call greets differently the second time. The "<" keeps
  // "Welcome back" from matching here.
  expect(await ask(null)).toContain('Welcome<')
  expect(await ask(null)).toContain('Welcome back')
  expect(await ask(session)).toContain('Your questions')
  expect(await supportTicketUrl(api, session)).toMatch(
    /^https:\/\/console\.torvane\.test\/#\/login\?verify=\w+&redirect=ticket$/,
  )
})

const google = { installation: laptop, termsAccepted: true }
// The third element is the expected request body. GET rows omit it, so `data` is empty and the
// record must hold the path alone.
test.each<[string, (api: PlatformApi) => Promise<unknown>, object?]>([
  [
    'POST /api/v1/passport/app/google/challenge',
    (api) => googleAndroidChallenge(api, { ...google, register: false }),
    { ...laptop, flow: 'login', accepted_terms: true },
  ],
  [
    'POST /api/v1/passport/app/google/challenge',
    (api) =>
      googleChallenge(api, { ...google, register: true, redirectUri: 'a:b', codeChallenge: 'c' }),
    { ...laptop, flow: 'register', accepted_terms: true, redirect_uri: 'a:b', code_challenge: 'c' },
  ],
  [
    'POST /api/v1/passport/app/google/login',
    (api) => googleLogin(api, { challenge: 'a' }),
    { challenge: 'a' },
  ],
  ['GET /api/v1/guest/comm/config', (api) => registrationOptions(api)],
  [
    'GET /api/v1/client/app/checkUpdate?platform=linux&arch=x64&package_type=appimage&channel=stable&version=1.0.0&build_number=7',
    (api) => {
      const target = { platform: 'linux', arch: 'x64', packageType: 'appimage' }
      return checkUpdate(api, { ...target, version: '1.0.0', buildNumber: 7 })
    },
  ],
])('asks %s', async (path, ask, ...data) => {
  // The operations return the content of `data`, without the envelope around it.
  const { api, sent } = await recordingService(200, { data: { a: 1 } })
  expect(await ask(api)).toEqual({ a: 1 })
  expect(sent).toEqual([[path, ...data]])
})

// A blank code trims to nothing and takes its source along; an empty source is dropped while the
// code stays.
test.each([
  [' ', 'link', {}],
  [' a ', '', { invite_code: 'a' }],
  ['a', 'link', { invite_code: 'a', invite_source: 'link' }],
])('registers with the invitation %j from %j', async (inviteCode, inviteSource, invitation) => {
  // The token needs the "Bearer " prefix, or reading the session throws before the request can be
  // checked.
  const { api, sent } = await recordingService(200, { data: { auth_data: 'Bearer x' } })
  await register(api, { email, password, installation: {}, inviteCode, inviteSource })
  expect(sent[0]?.[1]).toEqual({ email, password, ...invitation })
})
