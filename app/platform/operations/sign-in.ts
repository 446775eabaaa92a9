import { seconds } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import { number, string, type ValueOf } from '../../common/records/kind.ts'
import { filledText, ifObject } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { done, type PlatformApi } from '../api.ts'
import { deviceLimitOf } from '../api-exception.ts'
import type { InstallationFields } from '../installation.ts'
import { PlatformDeviceSummary } from './devices.ts'

/** A person is signed in with it. */
export const PlatformAuthSession = record(
  {
    /** Sent with every request of the session. Never to be logged. */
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

/** Whether it can be sent: a header holds no line break, and no character beyond Latin-1. */
export const isBearer = (token: string): boolean => /^Bearer [ -~\x80-\xff]+$/.test(token)

/** The account is signed in on as many devices as it may be. */
export const PlatformLoginLimit = record(
  {
    ...PlatformDeviceSummary.fields,
    /** With it the sign-in can be finished, once other devices are signed out. */
    loginTicket: filledText,
    ticketExpiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformLoginLimit extends ValueOf<typeof PlatformLoginLimit> {}

/** What a sign-in was refused for; null when it was something else. */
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
  /** From the e-mail that `sendEmailCode` has sent; empty when the service asks for none. */
  readonly emailCode?: string
  readonly inviteCode?: string
  /** How the person came by the invitation. */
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

/** Finishes a sign-in that was refused for the limit of devices. */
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
