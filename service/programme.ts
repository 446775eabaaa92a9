import type { Account, Device } from './accounts.ts'

/** One part of what the service offers: operations by their method and path, as in "POST passport/app/login". */
export type Programme = Readonly<Record<string, Operation>>

/** Gives the "data" of the answer, or bytes that are the whole answer. Refuses by throwing a `Refusal`. */
export type Operation = (asked: Asked) => unknown

export interface Asked {
  /** What was sent as JSON. */
  readonly data: Readonly<Record<string, unknown>>
  readonly query: URLSearchParams
  /** Who asks; there for all that is below "user/", which nobody else may ask. */
  readonly session: Session
}

export interface Session {
  readonly account: Account
  readonly device: Device
}

/** The service says no, in words for a person. */
export class Refusal extends Error {
  readonly status: number
  readonly code: string
  readonly data: object | undefined

  constructor(status: number, code: string, message: string, data?: object) {
    super(message)
    this.status = status
    this.code = code
    this.data = data
  }
}
