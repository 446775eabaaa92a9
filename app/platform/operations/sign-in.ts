import { seconds } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import { number, string, type ValueOf } from '../../common/records/kind.ts'
import { filledText, ifObject } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { done, type PlatformApi } from '../api.ts'
import { deviceLimitOf } from '../api-exception.ts'
import type { InstallationFields } from '../installation.ts'
import { PlatformDeviceSummary } from './devices.ts'

/** The session of a signed-in account. */
export const PlatformAuthSession = record(
  {
    /** The session token, for the `Authorization` header. Never log it. */
    authData: string.through(requireBearer, (token) => token),
    deviceId: number.orNull,
    expiresAt: seconds.orNull,
    deviceSummary: ifObject(PlatformDeviceSummary),
  },
  { keys: snakeCase },
)
export interface PlatformAuthSession extends ValueOf<typeof PlatformAuthSession> {}

function requireBearer(token: string): string {
  if (isBearer(token)) return token
  throw new SyntaxError('Invalid platform session')
}

/** Whether the token is a valid header value: Latin-1 without line breaks. */
export const isBearer = (token: string): boolean => /^Bearer [ -~\x80-\xff]+$/.test(token)

/** A sign-in was refused, because the account has reached its device limit. */
export const PlatformLoginLimit = record(
  {
    ...PlatformDeviceSummary.fields,
    /** Lets the sign-in be completed by signing other devices out. */
    loginTicket: filledText,
    ticketExpiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformLoginLimit extends ValueOf<typeof PlatformLoginLimit> {}

/** The device limit from the refusal of a sign-in; null for any other refusal. */
export function loginLimitOf(refusal: unknown): PlatformLoginLimit | null {
  const limit = deviceLimitOf(refusal)
  if (!limit) return null
  try {
    return PlatformLoginLimit.fromJson(limit)
  } catch (error) {
    logFailure('The limit of devices can’t be read', error)
    return null
  }
}

interface Credentials {
  readonly email: string
  readonly password: string
  readonly installation: InstallationFields
}

export const login = (
  api: PlatformApi,
  { email, password, installation }: Credentials,
  signal?: AbortSignal,
): Promise<PlatformAuthSession> =>
  api.request('passport/app/login', PlatformAuthSession.fromJson, {
    data: { email: email.trim(), password, ...installation },
    signal,
  })

export interface Registration extends Credentials {
  /** The code from the e-mail of `sendEmailCode`; empty when the service requires none. */
  readonly emailCode?: string
  readonly inviteCode?: string
  /** Where the invitation code came from, such as a link. */
  readonly inviteSource?: string
}

export function register(
  api: PlatformApi,
  { email, password, installation, emailCode = '', inviteCode = '', inviteSource }: Registration,
  signal?: AbortSignal,
): Promise<PlatformAuthSession> {
  const code = emailCode.trim()
  const invitation = inviteCode.trim()
  const data = {
    email: email.trim(),
    password,
    ...installation,
    ...(code && { email_code: code }),
    ...(invitation && { invite_code: invitation }),
    ...(invitation && inviteSource && { invite_source: inviteSource }),
  }
  return api.request('passport/app/register', PlatformAuthSession.fromJson, { data, signal })
}

export const sendEmailCode = (
  api: PlatformApi,
  email: string,
  signal?: AbortSignal,
): Promise<void> =>
  api.request('passport/comm/sendEmailVerify', done, { data: { email: email.trim() }, signal })

export const resetPassword = (
  api: PlatformApi,
  { email, password, emailCode }: { email: string; password: string; emailCode: string },
  signal?: AbortSignal,
): Promise<void> =>
  api.request('passport/auth/forget', done, {
    data: { email: email.trim(), password, email_code: emailCode.trim() },
    signal,
  })

/** Completes a sign-in that was refused by the device limit. */
export const replaceDevices = (
  api: PlatformApi,
  loginTicket: string,
  deviceIds: readonly bigint[],
  signal?: AbortSignal,
): Promise<PlatformAuthSession> =>
  api.request('passport/app/replace', PlatformAuthSession.fromJson, {
    data: { login_ticket: loginTicket, revoke_device_ids: deviceIds },
    signal,
  })
