/**
 * Lets a frame of the page show a website. A plain iframe won't do: it reports no failure, a site may forbid it, and
 * HTML that the app puts into it is under the app's own content policy. So each view has an origin of its own on this
 * machine, which stands for the website's.
 */
export interface WebViews {
  /**
   * Serves a view of one https origin, its home, until the signal is aborted. `onOpen` gets the local origin of the
   * view.
   */
  open(
    home: string,
    visitor: Visitor,
    onOpen: (view: string) => void,
    signal: AbortSignal,
  ): Promise<void>
  /**
   * Fetches the next main document, for a new frame to show. Fails like a request of `Http`, but accepts any status.
   */
  load(view: string, wanted: WantedDocument, signal: AbortSignal): Promise<LoadedDocument>
}

/** What a browser sends to every website about itself. */
export interface Visitor {
  readonly userAgent: string
  readonly languages: readonly string[]
}

export interface WantedDocument {
  /** A URL of the view's origin. */
  readonly url: string
  /** HTML to show in place of the website's document. */
  readonly html?: string
  readonly form?: PostedForm
}

export interface PostedForm {
  readonly contentType: string
  readonly body: Uint8Array
}

/** The limit for each request and response body of a view. */
export const maxViewBodyBytes = 32 * 1024 * 1024

export interface LoadedDocument {
  readonly status: number
  /** The URL after redirects. When it is outside the view's origin, nothing was fetched from there. */
  readonly url: string
  /** Whether the document is HTML. Only HTML documents send `ViewMessage`s. */
  readonly isPage: boolean
}

/**
 * What a page in a view reports to the app. Its first message to the app's window brings the `MessagePort` for these.
 * It is sent before any script of the website runs, so that none gets hold of the port.
 */
export type ViewMessage =
  /** The page navigates, which the app has to do for it. */
  | {
      readonly type: 'navigate'
      readonly url: string
      readonly form?: PostedForm
      /** Whether the new document replaces the present history entry. */
      readonly replaces: boolean
      readonly byPerson: boolean
    }
  | { readonly type: 'newWindow'; readonly url: string; readonly byPerson: boolean }
  /** The document changed its own URL, as by `history.pushState`. */
  | { readonly type: 'moved'; readonly url: string; readonly replaces: boolean }
  | { readonly type: 'escape' }
  /**
   * An arrow key of a remote control leads out of the page. Sent only once the app has posted a message to the port.
   */
  | { readonly type: 'arrowOut' }
