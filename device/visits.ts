/** Receives the person's browser on this machine, as when a website sends them back after a sign-in there. */
export interface Visits {
  /** Opens an address, such as "http://127.0.0.1:50000", and tells each visit there, until the signal is aborted. */
  receive(
    onOpen: (origin: string) => void,
    onVisit: (visit: Visit) => void,
    signal: AbortSignal,
  ): Promise<void>
  /** Shows the visitor a page, and settles when it has reached their browser. */
  answer(visit: Visit, page: VisitedPage): Promise<void>
}

export interface Visit {
  readonly id: number
  /** The path and the query. */
  readonly path: string
}

export interface VisitedPage {
  readonly status: number
  readonly headers: Readonly<Record<string, string>>
  readonly html: string
}
