/*
 * Turns the support chat's state into a page: the finished HTML goes into a web view, while a chat
 * that is loading or has failed gets a scaffold with a close action. Watching
 * `supportChatProvider` is enough to start the first request, because the chat prepares itself
 * when it is built. After a failure, only the retry asks again.
 */
import { useRoute } from '../../kit/routes/route-context.ts'
import { AppBarClearance } from '../../kit/shell/bars/app-bar-clearance.tsx'
import { useIsMobileView } from '../../kit/shell/view-scope.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { Scaffold } from '../elements/pages/scaffold.tsx'
import { platformApiProvider } from '../platform/api-provider.ts'
import { websiteOrigin } from '../platform/operations/website.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { WebFailure } from '../web/failure.tsx'
import { PlatformWebView } from '../web/web-view.tsx'
import { supportChatProvider } from './chat.ts'

/** The live chat. */
export function PlatformSupportPage() {
  const title = useAppLocalizations().platformLiveSupport
  const container = useContainer()
  const { route } = useRoute()
  const chat = useProvider(supportChatProvider)
  // Reads the API when it is tapped and not while rendering, so the address has the website origin
  // that is current at that moment.
  const openInBrowser = () => {
    const api = container.read(platformApiProvider)
    void container.read(dialogsProvider).openOutside(`${websiteOrigin(api)}/zhs/?support=1`)
  }
  // The hook has to run before the early return below, so that each render calls the same hooks.
  // In a mobile view, neither the web view nor the failure receives the handler.
  const onOpenInBrowser = useIsMobileView() ? undefined : openInBrowser

  if (chat.status === 'ready') {
    const { origin, html } = chat
    return <PlatformWebView {...{ title, origin, html, onOpenInBrowser }} allowExternal={false} />
  }
  const retry = () => void container.notifier(supportChatProvider).prepare()
  return (
    <Scaffold
      title={title}
      isLoading={chat.status === 'loading'}
      onClose={() => void route.goBack()}
    >
      <AppBarClearance>
        {chat.status === 'failed' && (
          <WebFailure onRetry={retry} onOpenInBrowser={onOpenInBrowser} />
        )}
      </AppBarClearance>
    </Scaffold>
  )
}
