import { takeFirstValid } from '../../common/text.ts'
import { computeRealSelectedProxyState } from '../../core/groups/selected-proxy-state.ts'
import { selectedMapProvider } from '../../profiles/current-profile.ts'
import { derive, family } from '../../state/container/provide.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { groupsProvider } from '../groups.ts'

/** What is tested for a proxy: the line behind it, with the address of the group that leads there. */
export interface DelayTarget {
  readonly proxyName: string
  readonly testUrl: string
}

/** Finds what is tested for a proxy when this address is asked for. */
export const delayTargetProvider = derive(({ watch }) => {
  const groups = watch(groupsProvider)
  const selectedMap = watch(selectedMapProvider)
  const { testUrl: usualUrl } = watch(patchClashConfigProvider)
  return (proxyName: string, testUrl: string | null): DelayTarget => {
    const real = computeRealSelectedProxyState(proxyName, groups, selectedMap)
    return {
      proxyName: real.proxyName,
      testUrl: takeFirstValid(real.testUrl, testUrl, usualUrl),
    }
  }
})

/** The address that a test fetches: the given one, or else that of the core's settings. */
export const realTestUrlProvider = family((testUrl: string | null) =>
  derive(({ watch }) => takeFirstValid(testUrl, watch(patchClashConfigProvider).testUrl)),
)

/** What a test is known by. */
export const delayTestKey = ({ testUrl, proxyName }: DelayTarget): string =>
  `${testUrl}\0${proxyName}`
