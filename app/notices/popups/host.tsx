import { type ReactNode, useEffect } from 'react'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { localNotificationService } from '../local-notifications.ts'
import { openPlatformNotifications } from '../open.tsx'
import { popupChecksProvider } from './checks.ts'

/** Shows pop-ups over the home page, and opens the notice when its system notification is tapped. */
export function PlatformNotificationPopupHost({ children }: { children: ReactNode }) {
  const navigator = useProvider(rootNavigatorProvider)
  useProvider(popupChecksProvider)
  useEffect(() => {
    const open = (id: string) => openPlatformNotifications(navigator, id)
    const { initialPayload, taps } = localNotificationService
    if (initialPayload) open(initialPayload)
    return taps(open, () => {})
  }, [navigator])
  return children
}
