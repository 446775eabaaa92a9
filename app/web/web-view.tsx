/*
 * Puts a `Browsing` notifier on screen: its state decides whether a frame, a waiting sign or a
 * failure is shown, and the buttons and the frame call back into it. Messages of the page come in
 * through `handleMessage`, which keeps the keyboard ones for the sheet and passes on the rest.
 * Going back first uses the view's own history and leaves the route only when that is exhausted.
 */
import { useRef, useState } from 'react'
import type { ViewMessage } from '../../device/web-views.ts'
import { moveFocus } from '../../kit/focus/focus-moved-by-key.ts'
import { useRoute } from '../../kit/routes/route-context.ts'
import { AppBarClearance } from '../../kit/shell/bars/app-bar-clearance.tsx'
import type { IconButtonData } from '../../kit/shell/bars/icon-button-data.ts'
import { isOpenPage } from '../common/addresses/web-uri.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { backGlyph } from '../elements/pages/leading-button.tsx'
import { Scaffold } from '../elements/pages/scaffold.tsx'
import { Waiting } from '../elements/waiting.tsx'
import { NotifierProvider } from '../state/container/provider.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { isTelevisionProvider } from '../state/machine/facts.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { Browsing, type BrowsingSettings } from './browsing.ts'
import { WebFailure } from './failure.tsx'
import { DocumentFrame } from './frame.tsx'
import './web-view.css'

interface PlatformWebViewProps extends BrowsingSettings {
  title: string
  /** Offered if the page can't be shown. */
  onOpenInBrowser?: () => void
}

/** Shows pages of one website of the service. Other settings take another view, with a key of its own. */
export function PlatformWebView({ title, onOpenInBrowser, ...settings }: PlatformWebViewProps) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { route, panel } = useRoute()
  const isTelevision = useProvider(isTelevisionProvider)
  // The notifier is made once per mounted view and keeps the settings of the first render. Changed
  // settings would reach only the browser button below, not the navigation, hence the need for a
  // new key.
  const [provider] = useState(
    () => new NotifierProvider((scope) => new Browsing(scope, settings), false),
  )
  const { url, frame, isLoading, canGoBack, failure } = useProvider(provider)
  const browsing = container.notifier(provider)
  const element = useRef<HTMLIFrameElement>(null)

  const leave = () => void route.goBack()
  const goBack = () => {
    // A URL comes back only if the former entry lies in the same frame with the same path and
    // query. From `/a?b#c` back to `/a?b` it ends in `/a?b#`, which moves within the document
    // without a reload. `replace` adds no entry to the browser's history. In other cases
    // `browsing` loads a new frame itself.
    const within = browsing.goBack()
    if (within) element.current?.contentWindow?.location.replace(within)
  }
  // When undefined, both the button in the bar and the offer after a failure disappear.
  const openInBrowser =
    settings.allowExternal && isOpenPage(url)
      ? () => void container.read(dialogsProvider).openOutside(url)
      : undefined
  const handleMessage = (message: ViewMessage) => {
    // While the frame has the focus, its key presses don't reach the app's document, so the page
    // has to report them. An arrow that leads out of the page moves the focus into the panel, and
    // Escape closes the route unless its kind is `page`.
    if (message.type === 'arrowOut') moveFocus(panel.current!)
    else if (message.type !== 'escape') browsing.handleMessage(message)
    else if (route.kind !== 'page') leave()
  }
  const actions: IconButtonData[] = [
    ...(canGoBack ? [{ glyph: backGlyph(), tooltip: texts.back, onPressed: goBack }] : []),
    { glyph: AppGlyphs.refresh, tooltip: texts.refresh, onPressed: () => browsing.refresh() },
    ...(openInBrowser
      ? [{ glyph: AppGlyphs.outside, tooltip: texts.openInBrowser, onPressed: openInBrowser }]
      : []),
  ]

  // A failure has emptied the history, so the actions go and back leaves the route; `WebFailure`
  // has its own retry. The caller's handler for the browser takes precedence. Without one, only a
  // failure with `needsBrowser` offers it: a silent frame does, an HTTP 404 doesn't.
  return (
    <Scaffold
      title={title}
      isLoading={isLoading}
      actions={failure ? [] : actions}
      onClose={leave}
      onBack={canGoBack ? goBack : leave}
    >
      <AppBarClearance>
        {failure ? (
          <WebFailure
            code={failure.code}
            onRetry={() => browsing.prepare()}
            onOpenInBrowser={onOpenInBrowser ?? (failure.needsBrowser ? openInBrowser : undefined)}
          />
        ) : (
          <div className="web-view">
            {frame && (
              <DocumentFrame
                key={frame.key}
                ref={element}
                frame={frame}
                title={title}
                isTelevision={isTelevision}
                onMessage={handleMessage}
                onLoaded={() => browsing.frameLoaded()}
                onTrouble={(trouble) => browsing.frameFailed(trouble)}
              />
            )}
            {isLoading && (
              <div className="waiting">
                <Waiting />
              </div>
            )}
          </div>
        )}
      </AppBarClearance>
    </Scaffold>
  )
}
