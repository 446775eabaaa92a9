import { randomBytes } from 'node:crypto'
import { DeviceError } from '../../device/device-error.ts'
import type { Http } from '../../device/http.ts'
import type { WebViews } from '../../device/web-views.ts'
import { untilAborted } from '../until-aborted.ts'
import type { Relay } from './relay.ts'

/**
 * The web views that are open. Each is a site of its own, so that it shares neither cookies nor a thread with the app;
 * and all use the app's own port, so that the page's content policy keeps frames from navigating to another.
 */
export class WebViewSites {
  /** The relay of each view, by its origin. */
  readonly #relays = new Map<string, Relay>()
  readonly #app

  /** Takes the origin of the app's page. */
  constructor(app: string) {
    this.#app = app
  }

  /** The value of `frame-src` for the content policy of the app's page. */
  get frameSource(): string {
    return this.#originOf('*')
  }

  /** Returns the relay that answers requests with this `Host`. */
  find(host: string | undefined): Relay | undefined {
    return this.#relays.get(`http://${host}`)
  }

  async serve(
    http: Http,
    ...[home, visitor, onOpen, signal]: Parameters<WebViews['open']>
  ): Promise<void> {
    const { Relay } = await import('./relay.ts')
    signal.throwIfAborted()
    const view = this.#originOf(randomBytes(16).toString('hex'))
    const origins = { home, view, app: this.#app }
    this.#relays.set(view, new Relay(http, origins, visitor, signal))
    onOpen(view)
    await untilAborted(signal).finally(() => this.#relays.delete(view))
  }

  #originOf(name: string): string {
    return `http://${name}.localhost:${new URL(this.#app).port}`
  }
}

/** Without sites, as on a machine that serves no page, no view opens. */
export function createWebViews(http: Http, sites: WebViewSites | undefined): WebViews {
  const missing = () => new DeviceError('platform', 'There is no such view.', { code: 'missing' })
  return {
    async open(...call) {
      if (!sites) throw missing()
      await sites.serve(http, ...call)
    },
    async load(view, wanted, signal) {
      const relay = sites?.find(new URL(view).host)
      if (!relay) throw missing()
      return await relay.load(wanted, signal)
    },
  }
}
