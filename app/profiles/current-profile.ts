import { isBuiltInProxy } from '../core/groups/built-in-proxy.ts'
import { derive } from '../state/container/provide.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { profileProvider } from './profiles.ts'

/** The profile in use; null when there is none. */
export const currentProfileProvider = derive(({ watch }) =>
  watch(profileProvider(watch(currentProfileIdProvider))),
)

/** The line that the person chose in each group of the current profile. */
export const selectedMapProvider = derive(({ watch }): ReadonlyMap<string, string> => {
  const selected = watch(currentProfileProvider)?.selectedMap ?? []
  return new Map([...selected].filter(([, proxyName]) => !isBuiltInProxy(proxyName)))
})
