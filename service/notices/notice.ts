/** A notice of the service, as it is stored. */
export interface Notice {
  readonly id: string
  /** "everybody", "guests", "accounts", or the e-mail address of one. */
  readonly audience: string
  /** "system" for an alert about the account. */
  readonly source: string
  readonly title: string
  readonly summary: string
  readonly text?: string
  readonly picture?: string
  readonly priority?: number
  /** In seconds since the epoch. */
  readonly publishedAt: number
  /** In the form in which the API sends it. */
  readonly action?: { type: string; label?: string; route?: string; url?: string }
  readonly popup?: { mode: string; frequency: string; triggers: string[] }
}

export const audiences = ['everybody', 'guests', 'accounts']

/** Whether the notice is for the account with this address, or for a guest without one. */
export const isFor = ({ audience }: Notice, email: string | undefined): boolean =>
  ['everybody', email ? 'accounts' : 'guests', email].includes(audience)
