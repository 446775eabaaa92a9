/*
 * Keeps delays in a map from test URL to line name to value, and looks them up for a proxy by way
 * of its delay target.
 */
import type { DelayMap } from '../../core/groups/compute-groups-state.ts'
import type { Delay } from '../../core/groups/delay.ts'
import { Held } from '../../state/container/notifier.ts'
import { derive, family, provide } from '../../state/container/provide.ts'
import { delayTargetProvider } from './delay-target.ts'

/** The latest result of each delay test. */
export class DelayDataSource extends Held<DelayMap> {
  protected override build(): DelayMap {
    return new Map()
  }

  /**
   * Merges into copies, so maps handed out earlier don't change. Lines that aren't in `delays`
   * keep their value, and for duplicates the last one wins.
   */
  setDelays(delays: readonly Delay[]): void {
    const changed = new Map(this.state)
    for (const [url, results] of Map.groupBy(delays, ({ url }) => url)) {
      const latest = results.map(({ name, value }) => [name, value] as const)
      changed.set(url, new Map([...(changed.get(url) ?? []), ...latest]))
    }
    this.state = changed
  }
}

export const delayDataSourceProvider = provide(DelayDataSource)

/** Milliseconds; below 0 when the test failed, null while there was none. */
export const delayProvider = family((proxyName: string, testUrl: string | null) =>
  derive(({ watch }) => {
    const target = watch(delayTargetProvider)(proxyName, testUrl)
    // `??` keeps a delay of 0 or below; only a missing entry becomes null.
    return watch(delayDataSourceProvider).get(target.testUrl)?.get(target.proxyName) ?? null
  }),
)
