import type { AccessControlProps } from '../../settings/vpn-props.ts'
import { Held } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { vpnSettingProvider } from '../../state/settings.ts'

/** Which apps go through the VPN, while a person is changing it and has not saved it yet. */
export class AccessControlState extends Held<AccessControlProps> {
  protected override build(): AccessControlProps {
    return this.read(vpnSettingProvider).accessControlProps
  }
}

export const accessControlStateProvider = provide(AccessControlState, { keepAlive: false })
