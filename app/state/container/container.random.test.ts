/*
 * Runs a container and a plain model side by side through random steps and demands equal results.
 * Inputs and the nodes derived from them form a graph without cycles, and each node has a model
 * that recomputes without a cache. Loads on top wait for answers from a shared queue. A step
 * changes, reads, listens, answers or lets time pass, and after it each listener must have been
 * told exactly what the model predicts. At the end everything is stopped, and builds and disposals
 * must balance.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Async } from './async-notifier.ts'
import { batch, StateContainer } from './container.ts'
import { derive, hold, load } from './provide.ts'
import type { Provider } from './provider.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Discards the errors that the container throws in microtasks, because a listener's value has failed.
  vi.spyOn(globalThis, 'queueMicrotask').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** A new object for each value, so that only a comparison of contents can detect changes. */
interface Value {
  readonly n: number
}
type Get = () => Value

/** A provider with its model, a function that always computes the value anew. */
interface Node {
  readonly provider: Provider<Value>
  readonly model: Get
}

/**
 * Results stay between 0 and 3, so different inputs often give equal content: 2 and 3 both halve
 * to 1. The second formula reads only one of `b` and `c`, so what a node depends on changes from
 * run to run.
 */
const formulas: ((a: Get, b: Get, c: Get) => Value)[] = [
  (a, b) => ({ n: (a().n + b().n) % 4 }),
  (a, b, c) => (a().n % 2 ? b() : c()),
  (a) => ({ n: a().n >> 1 }),
  (a, b) => {
    if (a().n === 3) throw new Error('three')
    return { ...b() }
  },
]

test.each([1, 2, 3, 4, 5, 6, 7, 8])('4 to 9, 12, 18, 19: random changes, seed %i', async (seed) => {
  const random = randomNumbers(seed)
  const pick = <T>(items: readonly T[]): T => items[random(items.length)]!
  const state = new StateContainer()
  let alive = 0

  const inputs = Array.from({ length: 4 }, () => ({
    provider: hold<Value>({ n: 0 }),
    value: { n: 0 },
  }))
  // The model reads `value` from the original input, not from the copy spread here, so it sees
  // what `change` assigns later.
  const nodes: Node[] = inputs.map((input) => ({ ...input, model: () => input.value }))
  while (nodes.length < 16) {
    // Picking from nodes that already exist rules out cycles.
    const [formula, a, b, c] = [pick(formulas), pick(nodes), pick(nodes), pick(nodes)]
    const provider = derive(({ watch, onDispose }) => {
      // Counted, with its counterpart registered, before the formula runs: the formula may throw,
      // and a failed build must be counted down too.
      alive++
      onDispose(() => alive--)
      const [first, second, third] = [a, b, c].map((node) => () => watch(node.provider))
      return formula(first!, second!, third!)
    })
    nodes.push({ provider, model: () => formula(a.model, b.model, c.model) })
  }

  const answers: (() => void)[] = []
  const loads = Array.from({ length: 4 }, () => {
    const [a, b] = [pick(nodes), pick(nodes)]
    const provider = load(async ({ watch }) => {
      // `a` is watched before the wait and `b` after it. With 2 and 3 the answer is 2 + 10 * 3 =
      // 32.
      const first = watch(a.provider)
      await new Promise<void>((resolve) => answers.push(resolve))
      return { n: first.n + 10 * watch(b.provider).n }
    })
    return { provider, model: () => ({ n: a.model().n + 10 * b.model().n }) }
  })

  const change = () => {
    const input = pick(inputs)
    input.value = { n: random(4) }
    state.notifier(input.provider).set(input.value)
  }
  const compare = () => {
    const node = pick(nodes)
    expect(outcome(() => state.read(node.provider))).toEqual(outcome(node.model))
  }
  const compareLoaded = ({ provider, model }: (typeof loads)[number]) => {
    const loaded = state.read(provider)
    if (loaded.status !== 'loading') expect(withoutStatus(loaded)).toEqual(outcome(model))
    return loaded.status
  }

  let listeners: {
    node: Node
    heard: unknown
    told: unknown[]
    expected: unknown[]
    stop: () => void
  }[] = []
  const listen = () => {
    const node = pick(nodes)
    const told: unknown[] = []
    const stop = state.listen(node.provider, (value, previous) => told.push([value, previous]))
    listeners.push({ node, told, stop, expected: [], heard: outcome(node.model).value })
  }
  const checkListeners = () => {
    for (const listener of listeners) {
      const now = outcome(listener.node.model).value
      // A failure is not told and leaves `heard` as it is: after 1, an error and 1 again nothing
      // is expected, and a following 2 comes with 1 as its previous value.
      if (now && now.n !== (listener.heard as Value | undefined)?.n) {
        listener.expected.push([now, listener.heard])
        listener.heard = now
      }
      expect(listener.told).toEqual(listener.expected)
    }
  }

  const steps: (() => unknown)[] = [
    change,
    () => batch(() => [change(), compare(), change(), compare()]),
    compare,
    () => compareLoaded(pick(loads)),
    () => answers.splice(random(answers.length), 1)[0]?.(),
    listen,
    () => listeners.splice(random(listeners.length), 1)[0]?.stop(),
    () => vi.advanceTimersByTimeAsync(pick([0, 500, 3000])),
  ]
  for (let step = 0; step < 500; step++) {
    await pick(steps)()
    checkListeners()
  }

  const settled = loads.map(({ provider }) => state.ready(provider).catch(() => {}))
  while (answers.length > 0) {
    answers.splice(0).forEach((answer) => answer())
    await vi.advanceTimersByTimeAsync(0)
  }
  await Promise.all(settled)
  expect(loads.map(compareLoaded)).not.toContain('loading')

  for (const { stop } of listeners) stop()
  await vi.runAllTimersAsync()
  expect(alive).toBe(0)
})

function outcome(get: Get): { value?: Value; error?: unknown } {
  try {
    return { value: get() }
  } catch (error) {
    return { error }
  }
}

function withoutStatus(state: Async<Value>): { value?: Value; error?: unknown } {
  return state.status === 'failed' ? { error: state.error } : { value: state.value }
}

/** Creates a generator of whole numbers below a limit, which are the same for the same seed. */
function randomNumbers(seed: number): (limit: number) => number {
  let last = seed
  return (limit) => {
    // The product stays below 2^53 and is therefore exact. A seed of 0 would give only zeros. Seed
    // 1 leads to 48271 and then 182605794, which becomes 1 for a limit of 16.
    last = (last * 48_271) % 2_147_483_647
    return Math.floor((last / 2_147_483_647) * limit)
  }
}
