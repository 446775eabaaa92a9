/*
 * Checks the order, sharing and timing of the task helpers on a fake clock. Pauses of different
 * lengths decide which task ends first, and lists record what happened. Promises that are expected
 * to fail are gathered with `allSettled` or awaited through `rejects`, so that their rejections
 * are handled. The clock is moved with the async methods, which let promise callbacks run between
 * timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from './pause.ts'
import { ResolveOnce } from './resolve-once.ts'
import { retry } from './retry.ts'
import { SerialTaskScheduler } from './serial-task-scheduler.ts'
import { SharedTask } from './shared-task.ts'
import { TaskPool } from './task-pool.ts'
import { withTimeout } from './with-timeout.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('the scheduler starts a task when the one before it has ended, well or not', async () => {
  const scheduler = new SerialTaskScheduler()
  const events: string[] = []
  const first = scheduler.run(async () => {
    await pause(10)
    events.push('first ends')
    throw new Error('first')
  })
  const second = scheduler.run(async () => events.push('second starts'))
  const results = Promise.allSettled([first, second])
  await vi.runAllTimersAsync()
  // The value 2 is what `push` returns: the new length of `events`.
  expect(await results).toMatchObject([{ reason: new Error('first') }, { value: 2 }])
  expect(events).toEqual(['first ends', 'second starts'])
})

test('the pool hands the slot of an ended task to the one that waits longest', async () => {
  const pool = new TaskPool(2)
  const started: number[] = []
  const idleSlots: number[] = []
  const run = (id: number) =>
    pool.run(async () => {
      started.push(id)
      await pause(id * 10)
      // This is read before the task gives up its slot, so the task still counts as running.
      idleSlots.push(pool.idleSlots)
      if (id === 1) throw new Error('failed')
    })
  const results = Promise.allSettled([1, 2, 3, 4].map(run))
  expect(started).toEqual([1, 2])
  await vi.advanceTimersByTimeAsync(10)
  // The third task already has the slot that the first has released.
  const late = run(5)
  // A slot that was merely freed could have gone to the fifth task. It waits behind the fourth
  // instead.
  expect(started).toEqual([1, 2, 3])
  await vi.runAllTimersAsync()
  await late
  expect((await results).map((result) => result.status)).toEqual([
    'rejected',
    'fulfilled',
    'fulfilled',
    'fulfilled',
  ])
  expect(started).toEqual([1, 2, 3, 4, 5])
  // Tasks end at 10, 20, 40, 60 and 90 ms. When the fourth ends, nobody waits, so its slot becomes
  // idle and the fifth sees one idle slot. After the fifth, both are idle.
  expect([idleSlots, pool.idleSlots]).toEqual([[0, 0, 0, 0, 1], 2])
})

test.each([
  { wanted: 2, attempts: 2 },
  { wanted: 9, attempts: 3 },
])('retry gives the result of attempt $attempts', async ({ wanted, attempts }) => {
  let count = 0
  const result = retry(
    async () => ++count,
    (value) => value < wanted,
  )
  // Pauses lie only between attempts: 200 ms for two, 400 ms for three. With 9 wanted, the third
  // result is returned although `retryIf` would still accept it.
  await vi.advanceTimersByTimeAsync((attempts - 1) * 200)
  expect(await result).toBe(attempts)
  expect(count).toBe(attempts)
})

test('a late promise gives way to the replacement', async () => {
  const result = withTimeout(
    pause(3000).then(() => 'late'),
    () => 'instead',
    2000,
  )
  await vi.advanceTimersByTimeAsync(2000)
  expect(await result).toBe('instead')
  expect(await withTimeout(Promise.resolve('in time'), () => 'instead')).toBe('in time')
  await vi.advanceTimersByTimeAsync(1000)
  // The call that was in time has cleared its timer of 180 seconds, or it would still be counted
  // here.
  expect(vi.getTimerCount()).toBe(0)
})

test('a value is worked out once, and so is its failure', async () => {
  const resolve = vi.fn().mockRejectedValue(new Error('no home'))
  const home = new ResolveOnce(resolve)
  const results = await Promise.allSettled([home.value, home.value])
  expect(results.map((result) => result.status)).toEqual(['rejected', 'rejected'])
  // Even a read after the failure gets the remembered promise instead of a new attempt.
  await expect(home.value).rejects.toThrow('no home')
  expect(resolve).toHaveBeenCalledTimes(1)
})

test('whoever asks while a task runs shares its outcome, and the next one begins anew', async () => {
  const shared = new SharedTask<string>()
  const failing = shared.run(() => Promise.reject(new Error('first')))
  // The first run is still registered at this point, so the second task is never called.
  await expect(shared.run(async () => 'second')).rejects.toThrow('first')
  await expect(failing).rejects.toThrow('first')
  expect(await shared.run(async () => 'third')).toBe('third')
})

test('a task that was dropped is told so, and its end leaves the next one running', async () => {
  const shared = new SharedTask<unknown>()
  // The signal is read one microtask later, by which time `drop` has aborted it.
  const dropped = shared.run((signal) => Promise.resolve().then(() => signal.aborted))
  shared.drop()
  const next = shared.run(() => new Promise(() => {}))
  expect(await dropped).toBe(true)
  // The dropped task's cleanup compares controllers and so doesn't clear the run that replaced it.
  expect(shared.running).toBe(next)
})
