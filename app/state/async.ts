/** What is known of a value that arrives later: while it is loaded again or after a failure, also the last one. */
export type Async<T> =
  | { readonly status: 'loading'; readonly value?: T }
  | { readonly status: 'ready'; readonly value: T }
  | { readonly status: 'failed'; readonly value?: T; readonly error: unknown }

/** Tells each value and each failure as it comes, until the returned function is called. */
export type Stream<T> = (tell: (value: T) => void, fail: (error: unknown) => void) => () => void
