export type DeviceErrorKind =
  /** A file or directory could not be read or written; `code` is the system's own ("ENOENT", "EACCES", ...). */
  | 'file-system'
  /** A service of the platform refused or is missing: preferences, keys, notifications, the VPN service. */
  | 'platform'
  /** A request to the outside failed; `code` says how. */
  | 'http'
  /** The caller aborted the call, or the page went away. */
  | 'cancelled'
  | 'other'

/** A failed call of the machine. Its message never holds a secret, nor the path, query or user part of an address. */
export class DeviceError extends Error {
  override readonly name = 'DeviceError'
  readonly kind: DeviceErrorKind
  readonly code: string | undefined
  /** What a caller may need beyond the code, as plain values. */
  readonly details: unknown

  constructor(
    kind: DeviceErrorKind,
    message: string,
    options: { code?: string; details?: unknown; cause?: unknown } = {},
  ) {
    super(message, { cause: options.cause })
    this.kind = kind
    this.code = options.code
    this.details = options.details
  }
}
