import type { Account, Accounts, Device } from './accounts.ts'
import type { Clock } from './clock.ts'
import type { News } from './news.ts'
import type { Section } from './pages/office.ts'
import type { Page } from './pages/visit.ts'

/** One part of what the service offers. It is set up once, and `programmes.ts` lists them all. */
export type Programme<Offered extends Offer = Offer> = (world: World) => Offered

/** Whatever it returns beyond an `Offer` is for other programmes and for tests, which `use` it. */
export const programme = <Offered extends Offer>(setUp: Programme<Offered>) => setUp

export interface Offer {
  /** The API's operations by method and path, as in "POST passport/app/login". */
  readonly operations?: Readonly<Record<string, Operation>>
  /** The pages of every played host by method and path, as in "GET /zhs/protocol/". Only a POST changes anything. */
  readonly pages?: Readonly<Record<string, Page>>
  /** Hosts outside the service's own domains whose pages it plays too. */
  readonly hosts?: readonly string[]
  /** Its section of the back office. */
  readonly office?: Section
  /** Its fields in the configuration that the API sends to everybody. */
  readonly publicConfig?: () => object
  /** Makes its accounts with `accounts.seed`, when all programmes are listening. */
  readonly seed?: () => void
  /** Does what has become due. The service has no timers: this runs before every answer. */
  readonly catchUp?: () => void
}

/** What all programmes share. */
export interface World {
  readonly accounts: Accounts
  readonly clock: Clock
  readonly news: News
  readonly origins: Origins
  /** Returns a piece of the stored state, which may be mutated. `fresh` supplies what an older state file lacks. */
  readonly keep: <Piece extends object>(name: string, fresh: Piece) => Piece
  /** Returns another programme. */
  readonly use: <Offered extends Offer>(other: Programme<Offered>) => Offered
  /** Writes a line to the terminal. */
  readonly print: (line: string) => void
}

export interface Origins {
  readonly api: string
  readonly website: string
  readonly console: string
  readonly support: string
  /** Every host below this domain is played, such as "pay." followed by it. */
  readonly domain: string
}

/** Returns the "data" of the answer, an `Envelope`, or bytes that are the whole answer. Refuses by throwing a `Refusal`. */
export type Operation = (request: OperationRequest) => unknown

export interface OperationRequest {
  /** What was sent as JSON. */
  readonly data: SentFields
  readonly query: URLSearchParams
  /** Only operations below "user/" have a session, and they refuse requests without it. */
  readonly session: Session
}

export type SentFields = Readonly<Record<string, unknown>>

export interface Session {
  readonly account: Account
  readonly device: Device
}

/** An answer with more fields beside "data". */
export class Envelope {
  readonly fields: { data: unknown; type?: number; total?: number }

  constructor(fields: Envelope['fields']) {
    this.fields = fields
  }
}

/** A refused request, with a message for the person. */
export class Refusal extends Error {
  readonly status: number
  readonly code: string
  /** The `errors` are the sentences for each field that is wrong. */
  readonly details: { data?: object; errors?: Readonly<Record<string, readonly string[]>> }

  constructor(status: number, code: string, message: string, details: Refusal['details'] = {}) {
    super(message)
    this.status = status
    this.code = code
    this.details = details
  }
}

/** Refuses because of one field that was sent. */
export const wrongField = (field: string, code: string, message: string) =>
  new Refusal(422, code, message, { errors: { [field]: [message] } })

/** Anything but a text counts as nothing sent. */
export const textOf = (sent: unknown): string => (typeof sent === 'string' ? sent : '')
