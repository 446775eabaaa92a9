/**
 * Lets a frame of the page show a website. A plain frame won't do: it tells of no failure, a site may forbid it, and
 * given HTML would stand under the app's own content policy. So each view has an origin of its own on this machine,
 * which stands for the website's.
 */
export interface WebViews {
  /** Serves a view of one https origin, its home, until the signal is aborted. Tells the origin that stands for it. */
  open(
    home: string,
    visitor: Visitor,
    onOpen: (view: string) => void,
    signal: AbortSignal,
  ): Promise<void>
  /** Fetches the next main document, for a new frame to show. Fails as a request of `Http` does, but for no status. */
  load(view: string, wanted: WantedDocument, signal: AbortSignal): Promise<LoadedDocument>
}

/** What a browser tells every website of itself. */
export interface Visitor {
  readonly userAgent: string
  readonly languages: readonly string[]
}

export interface WantedDocument {
  /** At the view's home. */
  readonly url: string
  /** Stands at that address in place of what the website has there. */
  readonly html?: string
  readonly form?: PostedForm
}

export interface PostedForm {
  readonly contentType: string
  readonly body: Uint8Array
}

/** Of whatever a view sends or receives, in bytes. */
export const longestViewBody = 32 * 1024 * 1024

export interface LoadedDocument {
  readonly status: number
  /** Where the website has led. When that is not the view's home, nothing was fetched from there. */
  readonly url: string
  /** Whether it is HTML. Only that sends `ViewMessage`s. */
  readonly isPage: boolean
}

/**
 * What a page in a view tells the app. Its first message to the app's window is sent before anything of the website has
 * run, and brings the port for these, which the website's own scripts never get hold of.
 */
export type ViewMessage =
  /** It would go to another document, and waits for the app to do that. */
  | {
      readonly type: 'navigate'
      readonly url: string
      readonly form?: PostedForm
      /** Whether the way back leaves the present one out. */
      readonly replaces: boolean
      readonly byPerson: boolean
    }
  | { readonly type: 'newWindow'; readonly url: string; readonly byPerson: boolean }
  /** The same document has another address. */
  | { readonly type: 'moved'; readonly url: string; readonly replaces: boolean }
  | { readonly type: 'escape' }
  /** The arrows of a remote control have led out of it. It follows them once the app has sent anything to the port. */
  | { readonly type: 'arrowOut' }
