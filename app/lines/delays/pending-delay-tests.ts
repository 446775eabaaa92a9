import { Notifier } from '../../state/container/notifier.ts'
import { derive, family, provide } from '../../state/container/provide.ts'
import { delayTargetProvider, delayTestKey } from './delay-target.ts'

/** Whether each pending delay test is waiting or running, by its key. Several runs may share a test. */
export class PendingDelayTests extends Notifier<ReadonlyMap<string, DelayTestPhase>> {
  readonly #queued = new Map<string, number>()
  readonly #running = new Map<string, number>()

  protected override build(): ReadonlyMap<string, DelayTestPhase> {
    return new Map()
  }

  apply({ acquired = [], started = [], finished = [], released = [] }: DelayTestChanges): void {
    for (const key of acquired) count(this.#queued, key, 1)
    for (const key of started) if (this.#queued.has(key)) count(this.#running, key, 1)
    for (const key of finished) count(this.#running, key, -1)
    for (const key of [...finished, ...released]) count(this.#queued, key, -1)
    this.#publish()
  }

  clear(): void {
    this.#queued.clear()
    this.#running.clear()
    this.#publish()
  }

  #publish(): void {
    const phase = (key: string) => (this.#running.has(key) ? 'running' : 'queued')
    this.state = new Map(Array.from(this.#queued.keys(), (key) => [key, phase(key)]))
  }
}

export type DelayTestPhase = 'queued' | 'running'

/** The keys of tests that changed their phase, once for each run. */
export interface DelayTestChanges {
  /** New tests, which wait until fewer others are running. */
  acquired?: readonly string[]
  started?: readonly string[]
  finished?: readonly string[]
  /** Tests that were cancelled before they started. */
  released?: readonly string[]
}

/** Changes a count, and deletes it when it reaches 0. */
function count(counts: Map<string, number>, key: string, change: 1 | -1): void {
  const changed = (counts.get(key) ?? 0) + change
  if (changed > 0) counts.set(key, changed)
  else counts.delete(key)
}

export const pendingDelayTestsProvider = provide(PendingDelayTests)

/** Null when no test is pending. */
export const delayTestPhaseProvider = family((proxyName: string, testUrl: string | null) =>
  derive(({ watch }) => {
    const key = delayTestKey(watch(delayTargetProvider)(proxyName, testUrl))
    return watch(pendingDelayTestsProvider).get(key) ?? null
  }),
)
