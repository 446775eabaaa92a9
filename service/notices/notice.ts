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
  /** As the API sends it. */
  readonly action?: { type: string; label?: string; route?: string; url?: string }
  readonly popup?: { mode: string; frequency: string; triggers: string[] }
}

export const audiences = ['everybody', 'guests', 'accounts']

/** Whether a notice is for this account, or for guests without an address. */
export const isFor = ({ audience }: Notice, email: string | undefined): boolean =>
  ['everybody', email ? 'accounts' : 'guests', email].includes(audience)
