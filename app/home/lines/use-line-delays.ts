import { useEffect, useState } from 'react'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'
import { realTestUrlProvider } from '../../lines/delays/delay-target.ts'
import { delayTestingGroupsProvider } from '../../lines/delays/delay-testing-groups.ts'
import { delayDataSourceProvider } from '../../lines/delays/delays.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import type { LineGroup } from './shown-lines.ts'
import { whenHandsRest } from './when-hands-rest.ts'

export type LineDelays = ReadonlyMap<string, number | null>

const none: LineDelays = new Map()

/** The delays by which the lines of a group are ordered. They stay the same until a test has ended and hands rest. */
export function useLineDelays({ name, testUrl }: LineGroup): LineDelays {
  const isActive = useIsPageActive()
  const realUrl = useProvider(realTestUrlProvider(testUrl))
  const isTesting = useProvider(delayTestingGroupsProvider, (groups) => groups.has(name))
  const latest = useProvider(delayDataSourceProvider, (delays) =>
    isTesting ? undefined : (delays.get(realUrl) ?? none),
  )
  const [shown, setShown] = useState(latest ?? none)
  if (latest && !isActive && latest !== shown) setShown(latest)
  useEffect(() => {
    if (latest && isActive) return whenHandsRest(() => setShown(latest))
  }, [latest, isActive])
  return shown
}
