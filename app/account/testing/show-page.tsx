import type { ReactNode } from 'react'
import { page } from 'vitest/browser'
import type { Device } from '../../../device/device.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { platformConfigProvider } from '../../platform/load-platform-config.ts'
import type { PlatformConfig } from '../../platform/platform-config.ts'
import { readSubscription } from '../../platform/subscription.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { override, StateContainer } from '../../state/container.ts'
import { deviceProvider } from '../../state/device.ts'
import { viewSizeProvider } from '../../state/view.ts'
import { platformAccountProvider } from '../platform-account.ts'
import { signedOut } from '../platform-account-state.ts'

/** Shows a page to a person whose plan includes all, or what is said of it, and gives what the machine keeps for them. */
export async function showPage(content: ReactNode, plan: object = {}) {
  const phone = { width: 390, height: 700 }
  await page.viewport(phone.width, phone.height)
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
  state.notifier(viewSizeProvider).set(phone)
  showScreen(state, content)
  return { state, kept }
}
