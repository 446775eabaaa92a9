import { seconds } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import {
  isObject,
  type Json,
  type JsonObject,
  parseJson,
  stringifyJson,
} from '../../common/records/json.ts'
import { anyJson, integer, string, type ValueOf } from '../../common/records/kind.ts'
import { filledText, ifObject } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../api.ts'
import { deviceLimitOf } from '../api-exception.ts'
import type { InstallationFields } from '../installation.ts'
import { isOver } from '../service-clock.ts'
import { PlatformDeviceSummary } from './devices.ts'
import { PlatformAuthSession } from './sign-in.ts'

// A computer shows a code. A phone that is signed in scans it, and lets the computer in.

/** The code that a computer shows. */
export const PlatformQrCode = record(
  {
    qrId: string,
    /** The secret in the QR code, which the phone sends. */
    scanSecret: string,
    /** The secret with which the computer polls. */
    pollSecret: string,
    expiresAt: seconds.or(new Date(0)),
    /** The interval at which the computer polls. */
    pollSeconds: integer.or(2),
  },
  { keys: snakeCase },
)
export interface PlatformQrCode extends ValueOf<typeof PlatformQrCode> {}

export const expired = ({ expiresAt }: PlatformQrCode): boolean => isOver(expiresAt)

/** The content of the QR code. */
const PlatformQrPayload = record({ qrId: filledText, scanSecret: filledText }, { keys: snakeCase })
export interface PlatformQrPayload extends ValueOf<typeof PlatformQrPayload> {}

export const payload = (code: PlatformQrCode): string =>
  stringifyJson({ version: 1, ...PlatformQrPayload.toJson(code) })

/** Null for the text of any other QR code. */
export function parseQrPayload(text: string): PlatformQrPayload | null {
  try {
    const json = parseJson(text)
    return isObject(json) && json.version === 1 ? PlatformQrPayload.fromJson(json) : null
  } catch {
    return null
  }
}

/** The state of a sign-in by QR code. */
export const PlatformQrStatus = record(
  {
    state: string.or('pending'),
    failureCode: string.orNull,
    expiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformQrStatus extends ValueOf<typeof PlatformQrStatus> {}

const Desktop = record(
  {
    platform: string.or(''),
    model: string.or(''),
    osVersion: string.or(''),
    appVersion: string.or(''),
  },
  { keys: snakeCase },
)
const ScanAnswer = record(
  {
    desktop: ifObject(Desktop),
    target: anyJson.or(null),
    deviceSummary: ifObject(PlatformDeviceSummary),
    state: string.orNull,
    expiresAt: seconds.orNull,
  },
  { keys: snakeCase },
)

/** The computer whose code a phone has scanned. */
export interface PlatformQrScan extends ValueOf<typeof Desktop> {
  /** Null for a sign-in on a website, which doesn't count against the device limit. */
  readonly deviceSummary: PlatformDeviceSummary | null
}

function readScan(json: Json): PlatformQrScan {
  const { desktop, target, deviceSummary } = ScanAnswer.fromJson(json)
  return {
    ...(desktop ?? Desktop.defaults),
    deviceSummary:
      target === 'web' ? null : (deviceSummary ?? PlatformDeviceSummary.fromJson(json)),
  }
}

/** The scan with the present devices, if the approval was refused by the device limit; otherwise null. */
export function scanAfterRefusal(refusal: unknown, scan: PlatformQrScan): PlatformQrScan | null {
  const limit = deviceLimitOf(refusal)
  if (!limit) return null
  try {
    return readScan({ desktop: Desktop.toJson(scan), ...limit })
  } catch (error) {
    logFailure('The limit of devices can’t be read', error)
    return null
  }
}

export const createQrCode = (
  api: PlatformApi,
  installation: InstallationFields,
  signal?: AbortSignal,
): Promise<PlatformQrCode> =>
  api.request('passport/app/qr/create', PlatformQrCode.fromJson, { data: installation, signal })

export const qrStatus = (
  api: PlatformApi,
  code: PlatformQrCode,
  signal?: AbortSignal,
): Promise<PlatformQrStatus> =>
  api.request('passport/app/qr/status', PlatformQrStatus.fromJson, {
    data: asComputer(code),
    signal,
  })

export const cancelQr = (
  api: PlatformApi,
  code: PlatformQrCode,
  signal?: AbortSignal,
): Promise<PlatformQrStatus> =>
  api.request('passport/app/qr/cancel', PlatformQrStatus.fromJson, {
    data: asComputer(code),
    signal,
  })

/** Fetches the computer's session, once the phone has approved it. */
export const exchangeQr = (
  api: PlatformApi,
  code: PlatformQrCode,
  signal?: AbortSignal,
): Promise<PlatformAuthSession> =>
  api.request('passport/app/qr/exchange', PlatformAuthSession.fromJson, {
    data: asComputer(code),
    signal,
  })

const asComputer = ({ qrId, pollSecret }: PlatformQrCode): JsonObject => ({
  qr_id: qrId,
  poll_secret: pollSecret,
})

export const scanQr = (
  api: PlatformApi,
  session: string,
  scanned: PlatformQrPayload,
): Promise<PlatformQrScan> =>
  api.request('user/devices/qr/scan', readScan, {
    data: PlatformQrPayload.toJson(scanned),
    session,
  })

export const qrScanStatus = (
  api: PlatformApi,
  scanned: PlatformQrPayload,
  signal?: AbortSignal,
): Promise<PlatformQrStatus> =>
  api.request('passport/app/qr/scan-status', PlatformQrStatus.fromJson, {
    data: PlatformQrPayload.toJson(scanned),
    signal,
  })

/** Approves the computer, and signs out the given devices, which may include this phone. */
export const confirmQr = (
  api: PlatformApi,
  session: string,
  scanned: PlatformQrPayload,
  {
    revokeDeviceIds,
    logsOutItself,
  }: { revokeDeviceIds: readonly bigint[]; logsOutItself: boolean },
): Promise<PlatformQrStatus> =>
  api.request('user/devices/qr/confirm', PlatformQrStatus.fromJson, {
    data: {
      ...PlatformQrPayload.toJson(scanned),
      revoke_device_ids: revokeDeviceIds,
      confirm_self_logout: logsOutItself,
    },
    session,
  })

export const cancelMobileQr = (
  api: PlatformApi,
  session: string,
  scanned: PlatformQrPayload,
): Promise<PlatformQrStatus> =>
  api.request('user/devices/qr/cancel', PlatformQrStatus.fromJson, {
    data: PlatformQrPayload.toJson(scanned),
    session,
  })
