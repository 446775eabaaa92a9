import { seconds } from '../../common/date-time.ts'
import { bigint, integer, number, string, type ValueOf } from '../../common/records/kind.ts'
import { ifList, ifObject, isTrue } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { done, type PlatformApi } from '../api.ts'

/** A device on which the account is signed in. */
export const PlatformDevice = record(
  {
    id: bigint,
    /** "desktop" for a computer. */
    type: string.or(''),
    platform: string.or(''),
    model: string.or(''),
    osVersion: string.or(''),
    appVersion: string.or(''),
    /** Whether it is the one that asks. */
    current: isTrue,
    /** "online" while the app is open there. */
    status: string.or('offline'),
    lastActiveAt: seconds.orNull,
    lastLoginAt: seconds.orNull,
  },
  { keys: snakeCase, names: { current: 'is_current' } },
)
export interface PlatformDevice extends ValueOf<typeof PlatformDevice> {}

export const desktop = ({ type }: PlatformDevice): boolean => type === 'desktop'
export const online = ({ status }: PlatformDevice): boolean => status === 'online'

const PlatformDevicePlan = record(
  {
    status: string.orNull,
    planId: bigint.orNull,
    planName: string.orNull,
    /** In bytes, as the two below. */
    upload: number.orNull,
    download: number.orNull,
    total: number.orNull,
    expiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)

/** How many devices an account may use, and which it does. */
export const PlatformDeviceSummary = record(
  {
    limit: integer.or(1),
    unlimited: isTrue,
    used: integer.or(0),
    /** How many more may sign in. */
    remaining: integer.orNull,
    serverTime: seconds.orNull,
    /** How often a device tells that it is online. */
    heartbeatSeconds: integer.orNull,
    /** After how long a silence it no longer counts as online. */
    offlineSeconds: integer.orNull,
    subscription: ifObject(PlatformDevicePlan),
    devices: ifList(PlatformDevice),
  },
  { keys: snakeCase },
)
export interface PlatformDeviceSummary extends ValueOf<typeof PlatformDeviceSummary> {}

/** How many must give way before one more can sign in. */
export const devicesToSignOut = ({ unlimited, used, limit }: PlatformDeviceSummary): number =>
  unlimited ? 0 : Math.max(used + 1 - Math.max(limit, 0), 0)

/** The same after a device was signed out, until the service tells the new state. */
export function without(summary: PlatformDeviceSummary, id: bigint): PlatformDeviceSummary {
  const devices = summary.devices.filter((device) => device.id !== id)
  if (devices.length === summary.devices.length) return summary
  const { used, remaining } = summary
  return {
    ...summary,
    devices,
    used: Math.max(used - 1, 0),
    remaining: remaining === null ? null : remaining + 1,
  }
}

export const devices = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<PlatformDeviceSummary> =>
  api.request('user/devices', PlatformDeviceSummary.fromJson, { session, signal })

const PlatformHeartbeat = record(
  {
    serverTime: seconds.orNull,
    heartbeatSeconds: integer.orNull,
    subscription: ifObject(PlatformDevicePlan),
  },
  { keys: snakeCase },
)

/** Tells the service that this device is online, and with a fingerprint also which device it is. */
export async function heartbeat(
  api: PlatformApi,
  session: string,
  deviceFingerprint: string | null,
  signal?: AbortSignal,
): Promise<void> {
  const data = { ...(deviceFingerprint !== null && { device_fingerprint: deviceFingerprint }) }
  await api.request('user/devices/heartbeat', PlatformHeartbeat.fromJson, { data, session, signal })
}

/** Ends the session itself. */
export const logoutDevice = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<void> => api.request('user/devices/logout', done, { data: {}, session, signal })

/** Ends the session of another device. */
export const revokeDevice = (
  api: PlatformApi,
  session: string,
  id: bigint,
  signal?: AbortSignal,
): Promise<void> =>
  api.request('user/devices/revoke', done, { data: { device_id: id }, session, signal })
