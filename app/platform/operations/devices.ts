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
    /** Whether it is this device. */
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
    /** Traffic in bytes, as in the next two fields. */
    upload: number.orNull,
    download: number.orNull,
    total: number.orNull,
    expiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)

/** An account's device limit, and its devices. */
export const PlatformDeviceSummary = record(
  {
    limit: integer.or(1),
    unlimited: isTrue,
    used: integer.or(0),
    /** How many more devices can sign in. */
    remaining: integer.orNull,
    serverTime: seconds.orNull,
    /** The interval of the heartbeat. */
    heartbeatSeconds: integer.orNull,
    /** After how many seconds without a heartbeat a device counts as offline. */
    offlineSeconds: integer.orNull,
    subscription: ifObject(PlatformDevicePlan),
    devices: ifList(PlatformDevice),
  },
  { keys: snakeCase },
)
export interface PlatformDeviceSummary extends ValueOf<typeof PlatformDeviceSummary> {}

/** How many devices must be signed out before one more can sign in. */
export const devicesToSignOut = ({ unlimited, used, limit }: PlatformDeviceSummary): number =>
  unlimited ? 0 : Math.max(used + 1 - Math.max(limit, 0), 0)

/** The summary without a device that was just signed out, until the service sends the new one. */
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

/** Reports this device as online. The fingerprint, if given, identifies it. */
export async function heartbeat(
  api: PlatformApi,
  session: string,
  deviceFingerprint: string | null,
  signal?: AbortSignal,
): Promise<void> {
  const data = { ...(deviceFingerprint !== null && { device_fingerprint: deviceFingerprint }) }
  await api.request('user/devices/heartbeat', PlatformHeartbeat.fromJson, { data, session, signal })
}

/** Ends this device's own session. */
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
