import type { PostedForm, ViewMessage } from '../../device/web-views.ts'
import type { Origins } from './framed.ts'

/**
 * Runs first in each page of a web view. It is sent as text, so it can use nothing outside of this function. It leaves
 * every navigation to the app, since the frame's own would join the history of the app's window.
 *
 * It protects nothing: the content policy limits what a page can access. The app trusts only `byPerson`.
 */
export function pageScript({ home, app }: Pick<Origins, 'home' | 'app'>): void {
  document.currentScript?.remove()
  if (parent !== top) return
  const { port1, port2 } = new MessageChannel()
  const tell: (message: ViewMessage) => void = port1.postMessage.bind(port1)
  parent.postMessage(null, app, [port2])

  // Each press of a person allows one navigation.
  let isPressed = false
  for (const type of ['click', 'auxclick', 'keydown']) {
    addEventListener(type, ({ isTrusted }) => void (isPressed ||= isTrusted), true)
  }
  const takePress = () => {
    const was = isPressed
    isPressed = false
    return was
  }

  const inView = (address: string | URL) => {
    const url = new URL(address, document.baseURI)
    return url.origin === home ? location.origin + url.pathname + url.search + url.hash : url.href
  }
  const withoutFragment = (url: string) => url.replace(/#.*/, '')
  const newWindow = (url: string) => tell({ type: 'newWindow', url, byPerson: takePress() })
  const load = (url: string, replaces: boolean, form?: PostedForm) =>
    tell({ type: 'navigate', url, form, replaces, byPerson: takePress() })
  const go = (url: string, replaces: boolean) => {
    if (!url.includes('#') || withoutFragment(url) !== withoutFragment(location.href)) {
      return load(url, replaces)
    }
    tell({ type: 'moved', url, replaces })
    location.replace(url)
  }
  const asQuery = (fields: FormData) =>
    new URLSearchParams(
      [...fields].map(([name, value]) => [name, typeof value === 'string' ? value : value.name]),
    )
  const post = async (url: string, fields: FormData, withFiles: boolean) => {
    const encoded = new Response(withFiles ? fields : asQuery(fields))
    const contentType = encoded.headers.get('content-type') ?? ''
    load(url, false, { contentType, body: new Uint8Array(await encoded.arrayBuffer()) })
  }

  /** Where the `target` of a link or form opens. A frame within the page is left to the browser. */
  const placeOf = (target: string) => {
    const name = target || (document.querySelector<HTMLBaseElement>('base[target]')?.target ?? '')
    if (/^(|_self|_parent|_top)$/i.test(name)) return 'here'
    return document.querySelector(`iframe[name="${CSS.escape(name)}"]`) ? 'frame' : 'window'
  }
  /** Submits a form. Returns false when that is left to the browser. */
  const submit = (form: HTMLFormElement, submitter: HTMLElement | null) => {
    const setting = (name: string) =>
      submitter?.getAttribute(`form${name}`) ?? form.getAttribute(name) ?? ''
    const [method, place] = [setting('method').toLowerCase(), placeOf(setting('target'))]
    const url = new URL(inView(setting('action') || location.href))
    if (method === 'dialog' || place === 'frame' || url.protocol === 'javascript:') return false
    const fields = new FormData(form, submitter)
    if (method !== 'post') url.search = asQuery(fields).toString()
    if (place === 'window') newWindow(url.href)
    else if (method !== 'post') load(url.href, false)
    else void post(url.href, fields, setting('enctype') === 'multipart/form-data')
    return true
  }

  /** Handles an event after all listeners of the page, unless one of them has prevented the default. */
  const afterPage = <Type extends keyof WindowEventMap>(
    type: Type,
    handle: (event: WindowEventMap[Type]) => void,
  ) => {
    const last = (event: WindowEventMap[Type]) => {
      if (!event.defaultPrevented) handle(event)
    }
    const stepBack = () => {
      removeEventListener(type, last)
      addEventListener(type, last)
    }
    addEventListener(type, stepBack, true)
  }
  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement)
    if (!link?.href || link.protocol === 'javascript:' || event.button > 1) return
    const place = placeOf(link.target)
    if (place === 'frame') return
    event.preventDefault()
    if (place === 'window') newWindow(link.href)
    else go(inView(link.href), false)
  }
  afterPage('click', followLink)
  afterPage('auxclick', followLink)
  afterPage('submit', (event) => {
    if (submit(event.target as HTMLFormElement, event.submitter)) event.preventDefault()
  })
  afterPage('keydown', ({ key, isTrusted, isComposing }) => {
    if (key === 'Escape' && isTrusted && !isComposing) tell({ type: 'escape' })
  })

  /** An arrow key focuses the next visible control, or else scrolls, and at the top moves the focus out of the page. */
  const followArrow = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }[event.key]
    const focused = document.activeElement as HTMLInputElement | null
    if (!step || !focused) return
    const caret = /Left|Right/.test(event.key) ? (focused.selectionStart ?? null) : null
    if (caret !== null && caret !== (step > 0 ? focused.value.length : 0)) return
    // An element that scrolls by itself, such as a chat's messages, is scrolled to its end first.
    const { scrollTop, scrollHeight, clientHeight } = focused
    const unread = step > 0 ? scrollHeight - clientHeight - scrollTop : scrollTop
    if (focused.matches('[tabindex="0"]') && /Up|Down/.test(event.key) && unread >= 1) return
    event.preventDefault()
    const side = step > 0 ? Node.DOCUMENT_POSITION_FOLLOWING : Node.DOCUMENT_POSITION_PRECEDING
    const controls = ':is(a[href], button, input, select, textarea, [tabindex="0"]):not(:disabled)'
    const ahead = [...document.querySelectorAll<HTMLElement>(controls)].filter((control) => {
      const { top, bottom } = control.getBoundingClientRect()
      return focused.compareDocumentPosition(control) & side && bottom > 0 && top < innerHeight
    })
    const next = ahead.at(step > 0 ? 0 : -1)
    if (next) next.focus()
    else if (step < 0 && scrollY < 1) tell({ type: 'arrowOut' })
    else scrollBy({ top: (step * innerHeight) / 2, behavior: 'instant' })
  }
  port1.onmessage = () => afterPage('keydown', followArrow)

  // Navigations by a script. Only newer browsers have this event, which comes before the location changes.
  window.navigation?.addEventListener('navigate', (event) => {
    const { navigationType, destination, formData } = event
    const replaces = navigationType !== 'push'
    if (destination.sameDocument && replaces) return
    event.preventDefault()
    const url = inView(destination.url)
    if (formData)
      void post(
        url,
        formData,
        [...formData.values()].some((value) => value instanceof File),
      )
    else if (navigationType === 'reload') load(url, true)
    else queueMicrotask(() => go(url, replaces))
  })
  addEventListener('hashchange', () => tell({ type: 'moved', url: location.href, replaces: true }))
  const replaceState = history.replaceState.bind(history)
  const changeState =
    (replaces: boolean) => (state: unknown, _: string, url?: string | URL | null) => {
      replaceState(state, '', url ? inView(url) : null)
      tell({ type: 'moved', url: location.href, replaces })
    }
  history.pushState = changeState(false)
  history.replaceState = changeState(true)
  window.open = (url) => {
    if (url) newWindow(inView(url))
    return null
  }
  // oxlint-disable-next-line typescript/unbound-method
  HTMLFormElement.prototype.submit = new Proxy(HTMLFormElement.prototype.submit, {
    apply: (plain, form) => submit(form, null) || plain.call(form),
  })

  // Requests to the website's full origin go to this view. Web sockets aren't relayed, and go to the website itself.
  window.fetch = new Proxy(fetch, {
    apply: (plain, _, [asked, options]) =>
      plain(asked instanceof Request ? asked : inView(asked), options),
  })
  // oxlint-disable-next-line typescript/unbound-method
  XMLHttpRequest.prototype.open = new Proxy(XMLHttpRequest.prototype.open, {
    apply: (plain, request, [method, url, ...rest]) =>
      Reflect.apply(plain, request, [method, inView(url), ...rest]),
  })
  window.WebSocket = new Proxy(WebSocket, {
    construct(Plain, [address, protocols]) {
      const { host, pathname, search, href } = new URL(address, document.baseURI)
      const url = host === location.host ? home.replace('https', 'wss') + pathname + search : href
      return new Plain(url, protocols)
    },
  })

  // A browser may refuse storage to a frame of another site.
  for (const name of ['localStorage', 'sessionStorage'] as const) {
    try {
      window[name].getItem('')
    } catch {
      const items = new Map<string, string>()
      const value: Storage = {
        get length() {
          return items.size
        },
        key: (index) => [...items.keys()][index] ?? null,
        getItem: (key) => items.get(key) ?? null,
        setItem: (key, value: unknown) => void items.set(key, String(value)),
        removeItem: (key) => void items.delete(key),
        clear: () => items.clear(),
      }
      Object.defineProperty(window, name, { value })
    }
  }
}
