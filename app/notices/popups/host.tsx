import { type ReactNode, useEffect } from 'react'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { typingProvider } from '../../state/global-state.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { backgroundChecksProvider } from '../background-checks.ts'
import { localNotificationService } from '../local-notifications.ts'
import { openPlatformNotifications } from '../open.tsx'
import { popupChecksProvider } from './checks.ts'

/** Shows pop-ups over the home page and system notifications while it is hidden, and opens the notice that is tapped. */
export function PlatformNotificationPopupHost({ children }: { children: ReactNode }) {
  const { read } = useContainer()
  const navigator = useProvider(rootNavigatorProvider)
  useProvider(popupChecksProvider)
  useProvider(backgroundChecksProvider)
  useEffect(() => {
    const open = (id: string) => openPlatformNotifications(navigator, id)
    const { initialPayload, taps } = localNotificationService
    if (initialPayload) open(initialPayload)
    return taps(open, () => {})
  }, [navigator])
  useEffect(() => {
    const listening = new AbortController()
    // Browsers give the permission to an address, which is new at each start, and some ask only after a press.
    const renew = () => {
      const { showSystemNotifications } = read(appSettingProvider)
      // The browser's question would take the keys from a text field.
      if (showSystemNotifications && !read(typingProvider))
        localNotificationService.renewPermission()
    }
    addEventListener('click', renew, listening)
    return () => listening.abort()
  }, [read])
  return children
}
