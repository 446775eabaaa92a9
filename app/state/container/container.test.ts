/*
 * Pins down the numbered rules of the state container, one small scenario at a time. Each test
 * gets a fresh container and a fake clock, defines its providers, changes them through their
 * notifiers, and compares what was read with what listeners were told. Time moves only when a test
 * advances it, so lifetimes and late answers can be checked to the millisecond. Providers are mere
 * descriptions, which is why `count` can be shared: its value lives in the container.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FixedList } from '../../common/fixed-list.ts'
import { type Async, AsyncNotifier, type Stream } from './async-notifier.ts'
import { batch, override, StateContainer } from './container.ts'
import { Notifier } from './notifier.ts'
import { derive, family, hold, load, provide } from './provide.ts'
import type { Provider } from './provider.ts'

let state: StateContainer
beforeEach(() => {
  vi.useFakeTimers()
  state = new StateContainer()
})
afterEach(() => {
  // Disposal comes first, so that the container clears its timers while the fake clock that issued
  // them is still in place.
  state.dispose()
  vi.useRealTimers()
})

/** Returns a list to which each later value of the provider is added. */
function recordValues<T>(provider: Provider<T>): T[] {
  const values: T[] = []
  // Listening builds the value at once but does not report it, so the list starts with the first
  // change.
  state.listen(provider, (value) => values.push(value))
  return values
}

/** Ends the turn, after which values without listeners are disposed. */
const endTurn = () => vi.advanceTimersByTimeAsync(0)

const count = hold(1)

test('1: each container has its own value of a provider', () => {
  const other = new StateContainer()
  state.notifier(count).set(2)
  expect([state.read(count), other.read(count)]).toEqual([2, 1])
  other.dispose()
})

test('2: a family has one value for each content of its arguments', () => {
  const member = family((..._args: unknown[]) => hold<unknown>(undefined))
  // These would collide under a careless key. The texts made from them differ: `[1]`, `[1n]` and
  // `["1"]` for the three kinds of one, `["a","b"]` and `["a,b"]` for the comma.
  const contents = [
    [],
    [1],
    [1n],
    ['1'],
    [[1]],
    [null],
    ['a', 'b'],
    ['a,b'],
    [{ a: 1 }],
    [{ a: '1' }],
    [{ a: 1, b: { c: 2n } }],
  ]
  // All members are set before one is read, so two that shared a key would show up as an
  // overwritten value.
  for (const args of contents) state.notifier(member(...args)).set(args)
  expect(contents.map((args) => state.read(member(...args)))).toEqual(contents)
  // Members are sorted by name and undefined ones dropped, so both spellings give
  // `{"a":1,"b":{"c":2n}}` and reach the same element.
  expect(state.read(member({ b: { c: 2n }, a: 1, d: undefined }))).toBe(contents.at(-1))
  expect(() => member(new Map())).toThrow(TypeError)
})

test('3: a starting value stands in place of what would have been built', async () => {
  // Stands in for each way to build a value, so that a single build would make the test fail.
  const fail = () => {
    throw new Error('built')
  }
  class Counter extends Notifier<number> {
    protected override build = fail
    add() {
      this.state += 1
    }
  }
  const counter = provide(Counter)
  const derived = derive<number>(fail)
  const loaded = load<number>(fail)
  const started = new StateContainer([
    override(count, 10),
    override(counter, 20),
    override(derived, 30),
    override(loaded, { status: 'ready', value: 40 }),
  ])
  // The override replaces only the initial state: the notifier is still a `Counter`, and its
  // method takes 20 to 21.
  started.notifier(counter).add()
  expect([count, counter, derived].map((provider) => started.read(provider))).toEqual([10, 21, 30])
  expect(await started.ready(loaded)).toBe(40)
  started.dispose()
})

test('3: another provider can answer for one', () => {
  const mayConnect = derive(() => false)
  const signedIn = hold(false)
  const answered = new StateContainer([override(mayConnect, signedIn)])
  // Both providers lead to the element of `signedIn` in this container, so a change made through
  // one is read through the other.
  answered.notifier(signedIn).set(true)
  expect([state.read(mayConnect), answered.read(mayConnect)]).toEqual([false, true])
  answered.dispose()
})

test('4, 9: a batch is told as one change, and read at once', () => {
  // `name` is declared below, which works because the function first runs when the value is
  // needed.
  const pair = derive(({ watch }) => ({ count: watch(count), name: watch(name) }))
  const name = hold('a')
  const told = recordValues(pair)
  batch(() => {
    state.notifier(count).set(2)
    state.notifier(name).set('b')
    // Listeners wait for the end of the batch, but a read inside it already computes from both new
    // values.
    expect(state.read(pair)).toEqual({ count: 2, name: 'b' })
  })
  // The count goes from 2 to 3 and back to 2. The pair is compared with what was last told, and
  // equal content is not told again.
  batch(() => {
    state.notifier(count).set(3)
    state.notifier(count).set(2)
  })
  expect(told).toEqual([{ count: 2, name: 'b' }])
})

test('4: what is only read is no input', () => {
  const next = derive(({ watch }) => watch(count) + 1)
  // `read` creates no dependency. The sum is 1 + 2 = 3 and stays so when the count becomes 2,
  // although a new computation would give 2 + 3 = 5.
  const sum = derive(({ read }) => read(count) + read(next))
  state.listen(sum, () => {})
  state.notifier(count).set(2)
  expect(state.read(sum)).toBe(3)
})

test('5: a notifier decides what is told', () => {
  class Names extends AsyncNotifier<string[]> {
    protected override load(): Stream<string[]> {
      // This stream never tells anything, so the state changes only through `take`.
      return () => () => {}
    }
    protected override differs(previous: Async<string[]>, next: Async<string[]>) {
      // Only the names count here, not the status. The failure still holds `a` and is therefore
      // not told, yet a read returns it.
      return previous.value?.join() !== next.value?.join()
    }
    take(state: Async<string[]>) {
      this.state = state
    }
  }
  const names = provide(Names)
  const told = recordValues(names)
  const first: Async<string[]> = { status: 'ready', value: ['a'] }
  const failed: Async<string[]> = { status: 'failed', value: ['a'], error: 'unreadable' }
  const last: Async<string[]> = { status: 'ready', value: ['a', 'b'] }
  state.notifier(names).take(first)
  state.notifier(names).take(failed)
  expect(state.read(names)).toBe(failed)
  state.notifier(names).take(last)
  expect(told).toEqual([first, last])
})

test('5, 6: a value is computed when needed, and built anew to the same content is no change', () => {
  class Parity extends Notifier<{ even: boolean }> {
    protected override build() {
      return { even: this.watch(count) % 2 === 0 }
    }
  }
  const parities = [derive(({ watch }) => ({ even: watch(count) % 2 === 0 })), provide(Parity)]
  for (const parity of parities) {
    const describe = vi.fn(({ watch }) => (watch(parity).even ? 'even' : 'odd'))
    const description = derive(describe)
    expect(describe).not.toHaveBeenCalled()
    const told = recordValues(description)
    // From 1 to 3 the parity is built anew with equal content, so the description on top of it is
    // not computed again and the count of calls stays at 1.
    state.notifier(count).set(3)
    expect([state.read(description), describe.mock.calls.length, told]).toEqual(['odd', 1, []])
    state.notifier(count).set(4)
    // Returning to 1 also gives the second round of the loop the starting value of the first.
    state.notifier(count).set(1)
    expect([state.read(description), describe.mock.calls.length, told]).toEqual([
      'odd',
      3,
      ['even', 'odd'],
    ])
  }
})

test('7: an error is kept until something watched changes', () => {
  const compute = vi.fn(({ watch }) => {
    if (watch(count) === 1) throw new Error('one')
    return 'fine'
  })
  const failing = derive(compute)
  const onTop = derive(({ watch }) => watch(failing))
  // The error is cached like a value: three reads through two providers rethrow it, but `compute`
  // runs once.
  for (const provider of [failing, onTop, failing]) {
    expect(() => state.read(provider)).toThrow('one')
  }
  expect(compute).toHaveBeenCalledTimes(1)
  state.notifier(count).set(2)
  expect(state.read(onTop)).toBe('fine')
})

test('8: listeners are called in order, and a failing one disturbs nobody', () => {
  // Errors of listeners are rethrown in a microtask. The mock holds them back, so that they can be
  // counted and don't fail the run.
  const uncaught = vi.spyOn(globalThis, 'queueMicrotask').mockImplementation(() => {})
  const calls: unknown[] = []
  state.listen(count, (value, previous) => {
    calls.push(['first', value, previous])
    stopNext()
    // Changes the count while listeners are still being called. The last one reads the value when
    // its turn comes, so it hears 3 after 1 and never sees 2. The first one hears 3 in the next
    // round.
    if (value === 2) state.notifier(count).set(3)
  })
  const stopNext = state.listen(count, () => calls.push('stopped'))
  state.listen(count, () => {
    throw new Error('listener')
  })
  const stop = state.listen(count, (value, previous) => calls.push(['last', value, previous]), {
    immediately: true,
  })
  state.notifier(count).set(2)
  stop()
  state.notifier(count).set(4)
  expect(calls).toEqual([
    ['last', 1, undefined],
    ['first', 2, 1],
    ['last', 3, 1],
    ['first', 3, 2],
    ['first', 4, 3],
  ])
  // The throwing listener has already noted 3 when it fails in the first round, so the round for 3
  // passes it by. It fails again only for 4.
  expect(uncaught).toHaveBeenCalledTimes(2)
  // The recorded argument is the microtask itself, and calling it throws the listener's error.
  expect(uncaught.mock.calls[0]![0]).toThrow('listener')
  uncaught.mockRestore()
})

test('10: a state of thousands of changes is told once a frame', () => {
  class Lines extends Notifier<FixedList<string>> {
    protected override readonly oncePerFrame = true
    protected override build() {
      return new FixedList<string>(5000)
    }
    add(line: string) {
      this.state = this.state.append(line)
    }
  }
  const lines = provide(Lines)
  const shown = derive(({ watch }) => watch(lines).list.length)
  const told = recordValues(shown)
  for (let frame = 1; frame <= 2; frame++) {
    for (let line = 0; line < 1000; line++) state.notifier(lines).add(`${line}`)
    // A thousand changes share one scheduled publication. `notifier` adds no timer of its own
    // here, since a value that is listened to doesn't linger.
    expect(vi.getTimerCount()).toBe(1)
    vi.runOnlyPendingTimers()
  }
  expect(told).toEqual([1000, 2000])
})

test('11, 12, 13: what nobody listens to goes, unless it is kept alive', async () => {
  const births = vi.fn()
  const life = (keepAlive: boolean) =>
    derive(
      ({ onDispose }) => {
        // A build is recorded as an empty list of arguments and a disposal as `['end']`, so the
        // calls show the order of both.
        births()
        onDispose(() => births('end'))
      },
      { keepAlive },
    )
  const kept = life(true)
  state.read(kept)
  await vi.runAllTimersAsync()
  expect(births.mock.calls).toEqual([[]])
  births.mockClear()

  const passing = life(false)
  const watching = derive(({ watch }) => watch(passing))
  state.read(watching)
  // One millisecond before the lingering time of 1000 runs out. The listener added next takes over
  // and keeps the same value for as long as it stays.
  await vi.advanceTimersByTimeAsync(999)
  const stop = state.listen(watching, () => {})
  await vi.advanceTimersByTimeAsync(5000)
  stop()
  // Disposal is deferred to a timer, and listening again in the same turn cancels it.
  const stopAgain = state.listen(watching, () => {})
  await endTurn()
  expect(births.mock.calls).toEqual([[]])
  stopAgain()
  await endTurn()
  await endTurn()
  expect(births.mock.calls).toEqual([[], ['end']])
  state.read(passing)
  // The value lingers for 1000 milliseconds after a read, and its disposal then follows in a timer
  // of its own.
  await vi.advanceTimersByTimeAsync(1001)
  expect(births.mock.calls).toEqual([[], ['end'], [], ['end']])
})

test('13: what was read goes with its first listener', async () => {
  const end = vi.fn()
  const passing = derive(({ onDispose }) => onDispose(end))
  state.read(passing)
  // The new listener ends the lingering, so once it stops the value goes after this turn and not a
  // second later.
  state.listen(passing, () => {})()
  await endTurn()
  expect(end).toHaveBeenCalledTimes(1)
})

test('14: what a build changes is told when it is finished', () => {
  class Opening extends Notifier<string> {
    protected override build() {
      this.notifier(count).set(2)
      return 'open'
    }
  }
  const opening = provide(Opening)
  const told: string[] = []
  // The listener reads `opening`, which gives `open` only if the build that changed the count has
  // finished by then.
  state.listen(count, (value) => told.push(`${state.read(opening)} ${value}`))
  state.read(opening)
  expect(told).toEqual(['open 2'])
})

test('14, 15: a notifier that watched a change is replaced, and all it started is stopped', () => {
  const stopped: unknown[] = []
  class Follower extends Notifier<number> {
    protected override build() {
      const start = this.watch(count)
      this.onDispose(() => stopped.push(`first of ${start}`))
      this.onDispose(() => stopped.push(`last of ${start}`))
      this.listen(name, () => stopped.push(`heard by ${start}`))
      return start
    }
    set(value: number) {
      this.state = value
      this.onDispose(() => stopped.push(`late of ${value}`))
      return this.mounted
    }
  }
  const name = hold('a')
  const follower = provide(Follower)
  const old = state.notifier(follower)
  // The provider is kept alive, so it is built again at once. The old scope ends first and runs
  // its callbacks in reverse order.
  state.notifier(count).set(2)
  expect(stopped).toEqual(['last of 1', 'first of 1'])
  state.notifier(name).set('b')
  // The old notifier still accepts a state, but nobody sees it. Its scope has ended, so
  // `onDispose` calls the new callback immediately instead of storing it.
  expect(old.set(7)).toBe(false)
  expect(stopped.slice(2)).toEqual(['heard by 2', 'late of 7'])
  expect(state.read(follower)).toBe(2)
  expect(state.notifier(follower).set(8)).toBe(true)
  expect(state.read(follower)).toBe(8)
})

test('16: values that need each other to be built fail', () => {
  // The explicit type is needed because the two declarations refer to each other, and TypeScript
  // can't infer either first.
  const chicken: Provider<string> = derive(({ watch }) => watch(egg))
  const egg = derive(({ watch }) => watch(chicken))
  expect(() => state.read(egg)).toThrow('Cycle')
})

test('17: a followed value keeps the last one through failures and a new start', () => {
  let tell = (_value: string) => {}
  let fail = (_error: unknown) => {}
  const stop = vi.fn()
  const stream: Stream<string> = (...listeners) => {
    ;[tell, fail] = listeners
    return stop
  }
  const followed = load(({ watch }) => {
    if (watch(count) === 3) throw new Error('no stream')
    return stream
  })
  // A listener isn't told the current value, so the initial loading state is recorded by hand.
  const states = [state.read(followed)]
  state.listen(followed, (next) => states.push(next))
  tell('a')
  fail('lost')
  tell('b')
  state.notifier(count).set(2)
  // Starting fails at once, so no loading state is told in between. The earlier stream has been
  // stopped by then, which makes the second call of `stop`.
  state.notifier(count).set(3)
  expect(states).toEqual([
    { status: 'loading' },
    { status: 'ready', value: 'a' },
    { status: 'failed', value: 'a', error: 'lost' },
    { status: 'ready', value: 'b' },
    { status: 'loading', value: 'b' },
    { status: 'failed', value: 'b', error: new Error('no stream') },
  ])
  expect(stop).toHaveBeenCalledTimes(2)
})

test('18, 19: an answer to an earlier question is dropped', async () => {
  const factor = hold(10)
  const answers: (() => void)[] = []
  const product = load(async ({ watch }) => {
    const start = watch(count)
    await new Promise<void>((resolve) => answers.push(resolve))
    return start * watch(factor)
  })
  const told = recordValues(product)
  state.notifier(count).set(2)
  // The second load answers first, with 2 * 10 = 20. The first would give 1 * 10 = 10 and must not
  // replace it.
  answers[1]!()
  await endTurn()
  answers[0]!()
  await endTurn()
  expect(told).toEqual([{ status: 'ready', value: 20 }])
  // `factor` was watched after the `await`, where signals no longer track, and must still start a
  // third load: 2 * 100 = 200.
  state.notifier(factor).set(100)
  answers[2]!()
  await endTurn()
  expect(told.slice(1)).toEqual([
    { status: 'loading', value: 20 },
    { status: 'ready', value: 200 },
  ])
})

test('18: what was set by hand is newer than a load that began before', async () => {
  class Saved extends AsyncNotifier<string> {
    protected override load() {
      return new Promise<string>((resolve) => setTimeout(resolve, 10, 'stored'))
    }
    save(value: string) {
      this.value = value
    }
  }
  const saved = provide(Saved)
  // Asking for the notifier starts the load, so the save falls within its 10 milliseconds.
  state.notifier(saved).save('new')
  await vi.advanceTimersByTimeAsync(20)
  expect(state.read(saved)).toEqual({ status: 'ready', value: 'new' })
})

test('20: ready waits for the value, however long it takes', async () => {
  const wait = (milliseconds: number) =>
    new Promise<number>((resolve) => setTimeout(resolve, milliseconds, milliseconds))
  const slow = load(({ watch }) => wait(watch(count) * 5000))
  const failing = load(async () => {
    await wait(1)
    throw new Error('refused')
  })
  const ready = state.ready(slow)
  // The expectation is attached before time passes, so that the rejection already has a handler
  // when it occurs.
  const failed = expect(state.ready(failing)).rejects.toThrow('refused')
  await vi.advanceTimersByTimeAsync(4000)
  // The first wait would end at 5000. The change at 4000 starts one of 10000, which ends at 14000,
  // and `ready` must skip the outdated answer.
  state.notifier(count).set(2)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await ready).toBe(10_000)
  await failed
})
