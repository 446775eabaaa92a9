import { takeFirstValid } from '../../common/text.ts'
import { computeRealSelectedProxyState } from '../../core/groups/selected-proxy-state.ts'
import { selectedMapProvider } from '../../profiles/current-profile.ts'
import { derive, family } from '../../state/container/provide.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { groupsProvider } from '../groups.ts'

/** The delay test for a proxy: the line that it leads to, and the test URL of the last group on the way there. */
export interface DelayTarget {
  readonly proxyName: string
  readonly testUrl: string
}

/** Finds the `DelayTarget` for a proxy and a test URL. */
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

/** The URL that a delay test fetches: the given one, or else the one in the core's settings. */
export const realTestUrlProvider = family((testUrl: string | null) =>
  derive(({ watch }) => takeFirstValid(testUrl, watch(patchClashConfigProvider).testUrl)),
)

/** The key of a delay test among the pending ones. */
export const delayTestKey = ({ testUrl, proxyName }: DelayTarget): string =>
  `${testUrl}\0${proxyName}`
