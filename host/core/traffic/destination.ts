export interface Destination {
  host: string
  port: number
  /** Whether a connection to this address of the host is allowed. Without the function, all are. */
  allows?: (address: string) => boolean
  /** Whether the client is another device. */
  isGuest?: boolean
}

/** A connection that the configuration doesn't allow; the message is for the log. */
export class Refusal extends Error {
  override readonly name = 'Refusal'
  /** What the person reads in place of the page. Without it, Firefox would show an empty one. */
  readonly advice: string

  constructor(message: string, advice = 'Torvane blocks this site') {
    super(message)
    this.advice = advice
  }
}
