import { type ReactNode, useEffect } from 'react'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { backgroundChecksProvider } from '../background-checks.ts'
import { localNotificationService } from '../local-notifications.ts'
import { openPlatformNotifications } from '../open.tsx'
import { popupChecksProvider } from './checks.ts'

/** Shows pop-ups over the home page and system notifications while it is hidden, and opens the notice that is tapped. */
export function PlatformNotificationPopupHost({ children }: { children: ReactNode }) {
  const navigator = useProvider(rootNavigatorProvider)
  useProvider(popupChecksProvider)
  useProvider(backgroundChecksProvider)
  useEffect(() => {
    const open = (id: string) => openPlatformNotifications(navigator, id)
    const { initialPayload, taps } = localNotificationService
    if (initialPayload) open(initialPayload)
    return taps(open, () => {})
  }, [navigator])
  return children
}
