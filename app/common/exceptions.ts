/** A failure whose message a person reads unchanged. */
export class MessageException extends Error {
  override readonly name = 'MessageException'

  override toString(): string {
    return this.message
  }
}

/** What is stored was last used by a newer version of the app, and is left as it is. */
export class NewerDataException extends Error {
  override readonly name = 'NewerDataException'
}

/** The system's download service gave up, with its own code for the reason where it told one. */
export class SystemDownloadException extends Error {
  override readonly name = 'SystemDownloadException'
  readonly reason: number | undefined

  constructor(reason?: number) {
    super(String(reason ?? null))
    this.reason = reason
  }
}

/** A downloaded update is not the one that was published. */
export class ReleaseNotVerifiedException extends Error {
  override readonly name = 'ReleaseNotVerifiedException'
  readonly filename: string

  constructor(filename: string) {
    super(filename)
    this.filename = filename
  }
}
