import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import type { Device } from '../../../device/device.ts'
import { Navigator } from '../../../kit/routes/navigator.tsx'
import { LumiraApp } from '../../../kit/shell/lumira-app.tsx'
import { defaultTheme } from '../../../kit/theme/theme-data.ts'
import { bannersProvider } from '../../elements/banners.ts'
import { rootNavigatorProvider } from '../../elements/root-navigator.ts'
import { platformConfigProvider } from '../../platform/load-platform-config.ts'
import type { PlatformConfig } from '../../platform/platform-config.ts'
import { readSubscription } from '../../platform/subscription.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { override, StateContainer } from '../../state/container.ts'
import { deviceProvider } from '../../state/device.ts'
import { StateContext } from '../../state/use-provider.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { platformAccountProvider } from '../platform-account.ts'
import { signedOut } from '../platform-account-state.ts'

/** Shows a page to a person whose plan includes all, or what is said of it, and gives what the machine keeps for them. */
export async function showPage(content: ReactNode, plan: object = {}) {
  await page.viewport(390, 700)
  const kept = new Map<string, string>()
  const keys = {
    read: async (key: string) => kept.get(key),
    write: async (key: string, text: string) => void kept.set(key, text),
  }
  const subscription = readSubscription({
    email: 'ann@home.test',
    is_free: false,
    plan_id: 1,
    plan: { name: 'Premium' },
    advanced_features_enabled: true,
    socks5_chain_enabled: true,
    u: 0,
    d: 0,
    transfer_enable: 1,
    subscribe_url: 'https://api.torvane.test/s/token',
    ...plan,
  })
  const state = new StateContainer([
    override(deviceProvider, { keys } as Partial<Device> as Device),
    override(platformConfigProvider, { platformId: 'torvane-test' } as PlatformConfig),
    override(profilesProvider, []),
    override(platformAccountProvider, { ...signedOut, session: 'Bearer x', subscription }),
  ])
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => {
    root.unmount()
    state.dispose()
  })
  root.render(
    <StateContext value={state}>
      <LumiraApp
        theme={defaultTheme()}
        isMobile
        texts={currentAppLocalizations.value}
        banners={state.read(bannersProvider)}
      >
        <Navigator navigator={state.read(rootNavigatorProvider)}>{content}</Navigator>
      </LumiraApp>
    </StateContext>,
  )
  return { state, kept }
}
