export interface Destination {
  host: string
  port: number
  /** Which of the addresses of a name may be dialled; all when missing. */
  allows?: (address: string) => boolean
  /** Whether another device asks for it. */
  isGuest?: boolean
}

/** A connection that the configuration doesn't allow; the message is for the log. */
export class Refusal extends Error {
  override readonly name = 'Refusal'
}
