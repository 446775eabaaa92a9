/*
 * Prepares a browser test of a page: sets the viewport, builds a state container with overrides
 * for device, configuration, profiles and account, and renders the content in it. The device has
 * nothing but a key store in memory, which the caller can inspect through `kept`.
 */
import type { ReactNode } from 'react'
import { page } from 'vitest/browser'
import type { Device } from '../../../device/device.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import type { PlatformConfig } from '../../platform/config/config.ts'
import { platformConfigProvider } from '../../platform/config/load.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { viewSizeProvider } from '../../state/view/size.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { signedInState } from './signed-in-state.ts'

/** Shows a page for an account whose plan includes everything but what `plan` changes. Returns the stored keys too. */
export async function showPage(content: ReactNode, plan: object = {}) {
  const phone = { width: 390, height: 700 }
  await page.viewport(phone.width, phone.height)
  const kept = new Map<string, string>()
  const keys = {
    read: async (key: string) => kept.get(key),
    write: async (key: string, text: string) => void kept.set(key, text),
  }
  // The casts hide that device and configuration are partial: a page that reads another member of
  // them finds undefined.
  const state = new StateContainer([
    override(deviceProvider, { keys } as Partial<Device> as Device),
    override(platformConfigProvider, { platformId: 'torvane-test' } as PlatformConfig),
    override(profilesProvider, []),
    override(platformAccountProvider, signedInState(plan)),
  ])
  // Set before the first render, so that the state and the real viewport agree on 390 by 700.
  state.notifier(viewSizeProvider).set(phone)
  showScreen(state, content)
  return { state, kept }
}
