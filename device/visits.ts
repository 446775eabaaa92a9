/** Serves pages to the person's browser, such as the redirect target of a sign-in (OAuth). */
export interface Visits {
  /** Listens on an origin such as "http://127.0.0.1:50000", and reports each visit, until the signal is aborted. */
  receive(
    onOpen: (origin: string) => void,
    onVisit: (visit: Visit) => void,
    signal: AbortSignal,
  ): Promise<void>
  /** Answers the visit with a page, and resolves when the browser has received it. */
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
