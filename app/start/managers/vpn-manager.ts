/*
 * Watches the VPN options and shows a warning banner when they no longer fit the running
 * connection. Nothing restarts by itself: a tap on the banner runs `restartVpn` through the task
 * runner.
 */
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { isVpnOutdatedProvider, vpnOptionsProvider } from '../../connection/vpn-options.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'

/** Offers to restart the connection when the VPN settings have changed. */
export class VpnManager extends Notifier<void> {
  protected override build(): void {
    this.listen(vpnOptionsProvider, () => {
      // A change alone isn't enough: with nothing running, or with the options back to those in
      // use, there is nothing to restart for.
      if (!this.read(isVpnOutdatedProvider)) return
      const restart = () => this.notifier(setupActionProvider).restartVpn()
      this.read(dialogsProvider).showBanner(currentAppLocalizations.value.vpnConfigChangeDetected, {
        level: 'warning',
        onTap: () => void this.notifier(taskRunnerProvider).safeRun(restart),
      })
    })
  }
}

export const vpnManagerProvider = provide(VpnManager)
