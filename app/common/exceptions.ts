/** A failure whose message is shown to the person unchanged. */
export class MessageException extends Error {
  override readonly name = 'MessageException'

  override toString(): string {
    return this.message
  }
}

/** The command line asks for a service configuration that can't be used. Clearing the app's data wouldn't help. */
export class PlatformConfigOptionException extends MessageException {}

/** The stored data was written by a newer version of the app. It stays unchanged. */
export class NewerDataException extends Error {
  override readonly name = 'NewerDataException'
}

/** The system's download service failed. `reason` is its error code, if there is one. */
export class SystemDownloadException extends Error {
  override readonly name = 'SystemDownloadException'
  readonly reason: number | undefined

  constructor(reason?: number) {
    super(String(reason ?? null))
    this.reason = reason
  }
}

/** An update has no published checksum, or the downloaded file doesn't match it. */
export class ReleaseNotVerifiedException extends Error {
  override readonly name = 'ReleaseNotVerifiedException'
  readonly filename: string

  constructor(filename: string) {
    super(filename)
    this.filename = filename
  }
}
