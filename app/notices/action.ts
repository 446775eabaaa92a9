/*
 * Decides whether the action of a notice can be run, and runs it. Store and URL actions go
 * straight to their target, while the route of a client or web action is first translated to a
 * known destination, which may ask for a sign-in. A route without a destination ends in an error
 * banner, as does a failure to get or open a sign-in link. No state is kept here: whatever can
 * change, such as the session, is read through `access` when it is needed.
 */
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

type StateAccess = Pick<Access, 'read' | 'notifier'>

/** Whether the notice has an action that can be run. */
export function hasNotificationAction({ action }: PlatformNotificationItem): boolean {
  const { type, route, url } = action
  // An empty route counts as none. Whether the route is known is only found out when the action
  // runs, so an unknown one passes here and ends in the banner.
  if (type === 'client' || type === 'web') return Boolean(route)
  if (type === 'url') return Boolean(url?.startsWith('https://') && webUriWithoutLogin(url))
  return type === 'store'
}

/** Runs the action of a notice, such as opening a page over all others. */
export async function runNotificationAction(
  access: StateAccess,
  item: PlatformNotificationItem,
): Promise<void> {
  // This check is also what makes `url!` and `route!` below valid: past it, a URL action has a
  // URL, and a client or web action has a route.
  if (!hasNotificationAction(item)) return
  const { type, route, url, requiresLogin } = item.action
  if (type === 'store') return openSimpleStore(access)
  if (type === 'url') return await access.read(dialogsProvider).openUrl(url!)
  if (type === 'web') {
    const open = () => openWebsiteAction(access, route!, requiresLogin)
    // The session is part of the key, so following the same route after a change of account
    // doesn't count as the same task as before.
    const name = `${route} ${access.read(sessionProvider)}`
    return await access.notifier(outsideProvider).once(name, open)
  }
  const destination = platformNotificationClientDestination(route!)
  if (!destination) return showFailure(access)
  await openPlatformClientDestination(access, destination, requiresLogin ?? false)
}

async function openPlatformClientDestination(
  access: StateAccess,
  destination: PlatformNotificationClientDestination,
  requiresLogin: boolean,
): Promise<void> {
  const navigator = access.read(rootNavigatorProvider)
  // These three need an account whatever the notice says: 'tickets' asks for a sign-in even if
  // `requiresLogin` is false, while 'lines' asks only if it is true.
  const needsAccount = requiresLogin || ['devices', 'tickets', 'account'].includes(destination)
  if (needsAccount && !(await ensurePlatformLogin(access, navigator))) return
  // The ways are functions, so that building the table opens nothing and only the chosen one runs.
  const ways = {
    connection: () => openPage('simpleConnection', access),
    lines: () => openPage('simpleLines', access),
    store: () => openSimpleStore(access),
    notifications: () => openPlatformNotifications(navigator),
    support: () => showPlatformSupportPage(access, navigator),
    devices: () => openPlatformDevices(access, navigator),
    tickets: () => showPlatformSupportPage(access, navigator, { tickets: true }),
    account: () => openPage('simpleMe', access),
  }
  await ways[destination]()
}

async function openWebsiteAction(
  access: StateAccess,
  route: string,
  requiresLogin: boolean | null,
): Promise<void> {
  const { read } = access
  const destination = platformNotificationWebsiteDestination(route)
  if (!destination) return showFailure(access)
  const api = read(platformApiProvider)
  const placeOn = (origin: string) => `${origin}/#/${destination}`
  if (!platformWebsiteActionRequiresLogin(destination, requiresLogin)) {
    return await read(dialogsProvider).openUrl(placeOn(api.endpoints.current))
  }
  if (!(await ensurePlatformLogin(access, read(rootNavigatorProvider)))) return
  // Read only after the sign-in, which may have just created the session.
  const session = read(sessionProvider)!
  try {
    const url = await quickLoginUrl(api, session, destination)
    // The session may have changed while the link was fetched. The link would sign in the former
    // account, so it is dropped without a message.
    if (read(sessionProvider) !== session) return
    // The URL itself isn't shown, because anybody who reads it can sign in with it.
    await read(dialogsProvider).openUrl(url, { shownAs: placeOn(new URL(url).origin) })
  } catch (failure) {
    logFailure('Opening the website failed', failure)
    showFailure(access)
  }
}

function showFailure({ read }: StateAccess): void {
  const { platformRequestFailed } = currentAppLocalizations.value
  // Reads the current texts directly rather than with a hook, because this runs outside of
  // rendering.
  read(dialogsProvider).showBanner(platformRequestFailed, { level: 'error' })
}
