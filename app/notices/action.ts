import { openPlatformDevices } from '../account/devices/entry.tsx'
import { sessionProvider } from '../account/session/signed-in.ts'
import { ensurePlatformLogin } from '../account/sign-in/gate.tsx'
import { webUriWithoutLogin } from '../common/addresses/web-uri.ts'
import { logFailure } from '../common/log/log.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { openPage } from '../elements/pages/open-page.ts'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import {
  type PlatformNotificationClientDestination,
  platformNotificationClientDestination,
  platformNotificationWebsiteDestination,
  platformWebsiteActionRequiresLogin,
} from '../platform/operations/notification-destinations.ts'
import { quickLoginUrl } from '../platform/operations/website.ts'
import type { Access } from '../state/container/scope.ts'
import { outsideProvider } from '../state/machine/outside.ts'
import { openSimpleStore } from '../store/open-store.tsx'
import { showPlatformSupportPage } from '../support/show-support.tsx'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import type { PlatformNotificationItem } from './item.ts'
import { openPlatformNotifications } from './open.tsx'

type Reach = Pick<Access, 'read' | 'notifier'>

/** Whether the notice leads somewhere. */
export function hasNotificationAction({ action }: PlatformNotificationItem): boolean {
  const { type, route, url } = action
  if (type === 'client' || type === 'web') return Boolean(route)
  if (type === 'url') return Boolean(url?.startsWith('https://') && webUriWithoutLogin(url))
  return type === 'store'
}

/** Leads there, over whatever is open. */
export async function runNotificationAction(
  reach: Reach,
  item: PlatformNotificationItem,
): Promise<void> {
  if (!hasNotificationAction(item)) return
  const { type, route, url, requiresLogin } = item.action
  if (type === 'store') return openSimpleStore(reach)
  if (type === 'url') return await reach.read(dialogsProvider).openUrl(url!)
  if (type === 'web') {
    const open = () => openWebsiteAction(reach, route!, requiresLogin)
    const name = `${route} ${reach.read(sessionProvider)}`
    return await reach.notifier(outsideProvider).once(name, open)
  }
  const destination = platformNotificationClientDestination(route!)
  if (!destination) return showFailure(reach)
  await openPlatformClientDestination(reach, destination, requiresLogin ?? false)
}

async function openPlatformClientDestination(
  reach: Reach,
  destination: PlatformNotificationClientDestination,
  requiresLogin: boolean,
): Promise<void> {
  const navigator = reach.read(rootNavigatorProvider)
  const needsAccount = requiresLogin || ['devices', 'tickets', 'account'].includes(destination)
  if (needsAccount && !(await ensurePlatformLogin(reach, navigator))) return
  const ways = {
    connection: () => openPage('simpleConnection', reach),
    lines: () => openPage('simpleLines', reach),
    store: () => openSimpleStore(reach),
    notifications: () => openPlatformNotifications(navigator),
    support: () => showPlatformSupportPage(reach, navigator),
    devices: () => openPlatformDevices(reach, navigator),
    tickets: () => showPlatformSupportPage(reach, navigator, { tickets: true }),
    account: () => openPage('simpleMe', reach),
  }
  await ways[destination]()
}

async function openWebsiteAction(
  reach: Reach,
  route: string,
  requiresLogin: boolean | null,
): Promise<void> {
  const { read } = reach
  const destination = platformNotificationWebsiteDestination(route)
  if (!destination) return showFailure(reach)
  const api = read(platformApiProvider)
  const placeOn = (origin: string) => `${origin}/#/${destination}`
  if (!platformWebsiteActionRequiresLogin(destination, requiresLogin)) {
    return await read(dialogsProvider).openUrl(placeOn(api.endpoints.current))
  }
  if (!(await ensurePlatformLogin(reach, read(rootNavigatorProvider)))) return
  const session = read(sessionProvider)!
  try {
    const url = await quickLoginUrl(api, session, destination)
    if (read(sessionProvider) !== session) return
    // Whoever reads the address itself can sign in with it.
    await read(dialogsProvider).openUrl(url, { shownAs: placeOn(new URL(url).origin) })
  } catch (failure) {
    logFailure('Opening the website failed', failure)
    showFailure(reach)
  }
}

function showFailure({ read }: Reach): void {
  const { platformRequestFailed } = currentAppLocalizations.value
  read(dialogsProvider).showBanner(platformRequestFailed, { level: 'error' })
}
