import { DeviceError } from '../../device/device-error.ts'
import type { PostedForm, ViewMessage } from '../../device/web-views.ts'
import { isOpenPage } from '../common/addresses/web-uri.ts'
import { commonPrint, logFailure } from '../common/log/log.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { Notifier } from '../state/container/notifier.ts'
import type { Scope } from '../state/container/scope.ts'
import { deviceProvider } from '../state/machine/device.ts'

export interface BrowsingSettings {
  /** The website's origin. The view never leaves it. */
  readonly origin: string
  readonly initialUrl?: string
  /** The HTML of the first document, in place of the website's. */
  readonly html?: string
  /** Whether links to other websites open in the browser. */
  readonly allowExternal: boolean
}

export interface BrowsingState {
  /** The URL on the website's own origin. */
  readonly url: string
  /** Each document gets a new frame, since navigating a frame would add to the browser's history. */
  readonly frame: Frame | null
  readonly isLoading: boolean
  readonly canGoBack: boolean
  readonly failure: BrowsingFailure | null
}

export interface Frame {
  readonly key: number
  readonly src: string
  /** Whether the document is HTML, in which our script runs and must report. */
  readonly isPage: boolean
}

/** "silent" means that our script never reported: the browser can't find the frame's origin or refuses to show it. */
export type FrameTrouble = 'silent' | 'tooMuch'

export interface BrowsingFailure {
  readonly code: string
  /** Whether opening the page in the browser may work. */
  readonly needsBrowser: boolean
}

/** An entry of the view's own history. */
interface Place {
  readonly url: string
  readonly html?: string
  /** The key of the frame that showed it. */
  readonly frame?: number
}

/** The state of a web view: its document, its history and where it may navigate. */
export class Browsing extends Notifier<BrowsingState> {
  readonly #settings
  /** The local origin that stands for the website's. */
  #view: string | undefined
  #serving = new AbortController()
  /** Aborts the running fetch of a document. */
  #loading = new AbortController()
  /** The history, with the present document last. */
  #places: readonly Place[] = []
  #frames = 0

  constructor(scope: Scope, settings: BrowsingSettings) {
    super(scope)
    this.#settings = settings
  }

  protected override build(): BrowsingState {
    this.onDispose(() => this.#close())
    this.prepare()
    return this.state
  }

  /** Starts again with the first document and without cookies. */
  prepare(): void {
    this.#close()
    const { origin, initialUrl: url = `${origin}/`, html } = this.#settings
    const { signal } = (this.#serving = new AbortController())
    this.state = { url, frame: null, isLoading: true, canGoBack: false, failure: null }
    const begin = (view: string) => {
      if (signal.aborted) return
      this.#view = view
      void this.#load({ url, html }, [])
    }
    const visitor = { userAgent: navigator.userAgent, languages: [...navigator.languages] }
    this.read(deviceProvider)
      .webViews.open(origin, visitor, begin, signal)
      .catch((error: unknown) => {
        if (signal.aborted) return
        logFailure('WebView preparation failed', error)
        this.#fail(`WV_INIT_${codeOf(error)}`)
      })
  }

  refresh(): void {
    const present = this.#places.at(-1)
    if (present) void this.#load(present, this.#places.slice(0, -1))
    else this.prepare()
  }

  /** Goes back. If that stays within the same document, returns the URL that the frame must navigate to. */
  goBack(): string | undefined {
    const [former, present] = this.#places.slice(-2)
    if (!former || !present) return undefined
    const before = this.#places.slice(0, -2)
    if (former.frame !== present.frame || pathOf(former.url) !== pathOf(present.url)) {
      void this.#load(former, before)
      return undefined
    }
    this.#arrive(former, before)
    // A URL without a fragment would reload the document.
    return this.#view + pathOf(former.url) + (new URL(former.url).hash || '#')
  }

  /** Handles a message of the page, whose `byPerson` must have been verified. */
  handleMessage(message: Exclude<ViewMessage, { type: 'escape' | 'arrowOut' }>): void {
    const present = this.#places.at(-1)
    const url = this.#asWebsiteKnows(message.url)
    if (!present || !url) return
    if (message.type === 'newWindow' || !this.#isHome(url)) {
      if (message.type !== 'moved' && message.byPerson) this.#leadOutside(url)
      return
    }
    const isSame = url === present.url
    const replaces = message.replaces || isSame
    const before = this.#places.slice(-maxHistoryEntries, replaces ? -1 : undefined)
    if (message.type === 'moved') return this.#arrive({ ...present, url }, before)
    const { form, byPerson } = message
    void this.#load(
      { url, html: isSame && !form ? present.html : undefined },
      before,
      form,
      byPerson,
    )
  }

  /** Call it at the frame's load event. */
  frameLoaded(): void {
    if (this.#loading.signal.aborted) this.change({ isLoading: false })
  }

  frameFailed(trouble: FrameTrouble): void {
    commonPrint.log(`WebView document failed: ${trouble}`, 'warning')
    this.#fail(`WV_LOAD_${trouble}`, true)
  }

  async #load(
    place: Place,
    before: readonly Place[],
    form?: PostedForm,
    byPerson = false,
  ): Promise<void> {
    const view = this.#view
    if (!view) return
    this.#loading.abort()
    const loading = (this.#loading = new AbortController())
    this.change({ isLoading: true })
    try {
      const { html } = place
      const { webViews } = this.read(deviceProvider)
      const { status, url, isPage } = await webViews.load(
        view,
        { url: place.url, html, form },
        loading.signal,
      )
      if (loading.signal.aborted) return
      if (status > 399) return this.#fail(`WV_HTTP_${status}`)
      if (this.#isHome(url) && status !== 204) {
        const frame = {
          key: ++this.#frames,
          src: view + url.slice(this.#settings.origin.length),
          isPage,
        }
        this.change({ frame })
        return this.#arrive({ url, html, frame: frame.key }, before)
      }
      // A 204 or a redirect to another origin leaves the present document as it is.
      if (!this.state.frame) return this.#fail(`WV_HTTP_${status}`, true)
      this.change({ isLoading: false })
      if (byPerson && !this.#isHome(url)) this.#leadOutside(url)
    } catch (error) {
      if (loading.signal.aborted) return
      commonPrint.log(`WebView document failed: ${codeOf(error)}`, 'warning')
      this.#fail(`WV_LOAD_${codeOf(error)}`)
    } finally {
      loading.abort()
    }
  }

  #arrive(place: Place, before: readonly Place[]): void {
    this.#places = [...before, place]
    this.change({ url: place.url, canGoBack: before.length > 0 })
  }

  #leadOutside(url: string): void {
    if (this.#settings.allowExternal && isOpenPage(url))
      void this.read(dialogsProvider).openOutside(url)
  }

  #fail(code: string, needsBrowser = false): void {
    this.#close()
    const failure = { code, needsBrowser }
    this.change({ frame: null, isLoading: false, canGoBack: false, failure })
  }

  #close(): void {
    this.#serving.abort()
    this.#loading.abort()
    this.#view = undefined
    this.#places = []
  }

  #asWebsiteKnows(address: string): string | undefined {
    const url = URL.parse(address)
    if (url?.protocol !== 'http:' || url.origin !== this.#view) return url?.href
    return this.#settings.origin + pathOf(address) + url.hash
  }

  #isHome(url: string): boolean {
    return url.startsWith(`${this.#settings.origin}/`)
  }
}

const maxHistoryEntries = 50

function pathOf(url: string): string {
  const { pathname, search } = new URL(url)
  return pathname + search
}

const codeOf = (error: unknown): string =>
  error instanceof DeviceError ? (error.code ?? error.kind) : (error as Error).name
