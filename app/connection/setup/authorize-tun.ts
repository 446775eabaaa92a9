import { authorizeCore } from '../../core/bridge/authorize-code.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import type { Access } from '../../state/container/scope.ts'
import { safeModeProvider } from '../../state/global-state.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { authorizedTunEnableProvider } from '../run-time.ts'

/**
 * Requests the permission for a TUN device if the setting is on and it wasn't requested yet. A refusal turns the
 * setting off. Returns false if the core has to be restarted to use the permission.
 */
export async function authorizeTun({
  read,
  notifier,
}: Pick<Access, 'read' | 'notifier'>): Promise<boolean> {
  const state = notifier(authorizedTunEnableProvider)
  const isWanted = read(patchClashConfigProvider).tun.enable && !read(safeModeProvider)
  if (!isWanted || state.state !== 'none') return true
  state.set('unauthorized')
  const answer = await authorizeCore()
  state.set(answer === 'error' ? 'none' : 'authorized')
  if (answer === 'error') {
    notifier(patchClashConfigProvider).update((settings) => ({
      ...settings,
      tun: { ...settings.tun, enable: false },
    }))
    const { tunAuthorizationFailed } = currentAppLocalizations.value
    read(dialogsProvider).showBanner(tunAuthorizationFailed, { level: 'error' })
  }
  return answer !== 'restart'
}
