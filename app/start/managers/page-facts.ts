/*
 * Mirrors facts about the browser page into providers. The local `follow` registers a callback for
 * an event and also runs it once, so a provider gets its value at once and again after each event.
 * These callbacks read the current state of the page rather than the event. `beforeunload` is the
 * exception: it saves pending changes. One abort signal removes the listeners on disposal.
 */
import { isTextField } from '../../../kit/focus/is-text-field.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { hold, provide } from '../../state/container/provide.ts'
import { appFocusedProvider, appVisibleProvider, typingProvider } from '../../state/global-state.ts'
import { storeActionProvider } from '../../state/store-action.ts'
import { viewSizeProvider } from '../../state/view/size.ts'
import { systemBrightnessProvider } from '../../state/view/theme.ts'

/** The system's preferred languages, in order. */
export const systemLocalesProvider = hold<readonly string[]>(['en'])

/** Updates the state with the page's visibility, focus and size, and the system's colour scheme and languages. */
class PageFacts extends Notifier<void> {
  protected override build(): void {
    const end = new AbortController()
    this.onDispose(() => end.abort())
    const follow = (source: EventTarget, event: string, tell: () => void) => {
      source.addEventListener(event, tell, { signal: end.signal })
      // Without this call, the state would keep its defaults until the first event.
      tell()
    }
    const { notifier } = this
    const dark = matchMedia('(prefers-color-scheme: dark)')
    follow(dark, 'change', () => {
      notifier(systemBrightnessProvider).set(dark.matches ? 'dark' : 'light')
    })
    follow(document, 'visibilitychange', () => {
      notifier(appVisibleProvider).set(document.visibilityState === 'visible')
    })
    for (const event of ['focus', 'blur']) {
      follow(window, event, () => notifier(appFocusedProvider).set(document.hasFocus()))
    }
    for (const event of ['focusin', 'focusout']) {
      // `focusin` and `focusout` bubble up to the window, unlike `focus` and `blur`, so moves
      // between fields inside the page are noticed.
      follow(window, event, () => notifier(typingProvider).set(isTextField(document.activeElement)))
    }
    // `visibilitychange` comes too late when the page closes: the connection to the host has already ended.
    const save = () => void notifier(storeActionProvider).savePending()
    // Not registered by `follow`, which would also save at once.
    window.addEventListener('beforeunload', save, { signal: end.signal })
    follow(window, 'resize', () => {
      notifier(viewSizeProvider).set({ width: innerWidth, height: innerHeight })
    })
    follow(window, 'languagechange', () => {
      notifier(systemLocalesProvider).set(navigator.languages)
    })
  }
}

export const pageFactsProvider = provide(PageFacts)
