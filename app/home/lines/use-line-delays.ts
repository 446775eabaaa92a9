/*
 * Holds back new delays so that rows don't change places under a person's finger. The source
 * yields `latest`, or undefined during a test of the group, and `shown` follows it at once on an
 * inactive page or after an idle wait on an active one.
 */
import { useEffect, useState } from 'react'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'
import { realTestUrlProvider } from '../../lines/delays/delay-target.ts'
import { delayTestingGroupsProvider } from '../../lines/delays/delay-testing-groups.ts'
import { delayDataSourceProvider } from '../../lines/delays/delays.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import type { LineGroup } from './shown-lines.ts'
import { whenInputIdle } from './when-input-idle.ts'

export type LineDelays = ReadonlyMap<string, number | null>

/**
 * One shared map, because a new empty map on each read would differ from `shown` every time and
 * keep the render-time update below going.
 */
const none: LineDelays = new Map()

/** The delays that order a group's lines. They change only after a test has ended and while there is no user input. */
export function useLineDelays({ name, testUrl }: LineGroup): LineDelays {
  const isActive = useIsPageActive()
  const realUrl = useProvider(realTestUrlProvider(testUrl))
  const isTesting = useProvider(delayTestingGroupsProvider, (groups) => groups.has(name))
  const latest = useProvider(delayDataSourceProvider, (delays) =>
    isTesting ? undefined : (delays.get(realUrl) ?? none),
  )
  const [shown, setShown] = useState(latest ?? none)
  // Nobody is using an inactive page, so there is no need to wait. The comparison with `shown`
  // ends the re-rendering that this update during render starts.
  if (latest && !isActive && latest !== shown) setShown(latest)
  // The returned function cancels the wait, so newer delays, a new test or leaving the page drops
  // the outdated update.
  useEffect(() => {
    if (latest && isActive) return whenInputIdle(() => setShown(latest))
  }, [latest, isActive])
  return shown
}
