/*
 * Drives `OptimisticWrites` without a real database, so that each test decides when a write ends
 * and when the rows speak. The variable `shown` stands for the list on screen, `told` announces
 * new rows as the database watcher would, and `get` answers the read-back. `beforeEach` renews all
 * of them, since the tests share these variables.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Database } from '../../database/database.ts'
import { rawSql } from '../../database/sql.ts'
import { type Dialogs, dialogsProvider } from '../../elements/messages/dialogs.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { OptimisticWrites } from './optimistic-writes.ts'

type List = readonly string[]

let shown: List
let told: (rows: string[]) => void
const get = vi.fn<() => Promise<List>>()
const showBanner = vi.fn<Dialogs['showBanner']>()
let writes: OptimisticWrites<string>

beforeEach(() => {
  shown = ['stored']
  get.mockReset().mockResolvedValue(['read'])
  showBanner.mockReset()
  // Keeps the callback that `follow` passes in, so `told` works only after the `follow` call at
  // the end of the setup.
  const watch = () => (tell: typeof told) => {
    told = tell
    return () => {}
  }
  const state = new StateContainer([
    override(databaseProvider, { get, watch } as unknown as Database),
    override(dialogsProvider, { showBanner } as Partial<Dialogs> as Dialogs),
  ])
  writes = new OptimisticWrites(state.read, {
    query: () => ({ ...rawSql(''), read: () => [] }),
    get: () => shown,
    set: (list) => {
      shown = list
    },
  })
  writes.follow(() => {})
})

/** Starts a write that the test ends with `succeed` or `fail`. */
function begin(next: List) {
  // The list is changed before `begin` returns, as `write` runs synchronously up to the pending
  // promise. `settled` also resolves after a failure, because `write` reports the error instead of
  // throwing it.
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const settled = writes.write(next, () => promise)
  return {
    succeed: () => (resolve(), settled),
    fail: () => (reject(new Error('Disk full')), settled),
  }
}

test('shows a change at once, and takes it back when it could not be written', async () => {
  const before = shown
  const write = begin(['changed'])
  expect(shown).toEqual(['changed'])
  await write.fail()
  expect(shown).toBe(before)
  expect(showBanner.mock.calls).toEqual([
    ['Failed to save the change; it has been rolled back', { level: 'error' }],
  ])
  // The undo needed no rows: the list was still the one this write had shown, and nothing was
  // missed.
  expect(get).not.toHaveBeenCalled()
})

test('leaves aside what the rows say during a write, and reads them once after the last one', async () => {
  const [first, second] = [begin(['first']), begin(['second'])]
  told(['old'])
  told(['older'])
  await first.succeed()
  expect(shown).toEqual(['second'])
  await second.succeed()
  // Polls, because the read-back isn't awaited by the write that starts it.
  await expect.poll(() => shown).toEqual(['read'])
  expect(get).toHaveBeenCalledOnce()
  told(['new'])
  expect(shown).toEqual(['new'])
})

test.each(['first', 'second'])(
  'shows the rows when two writes fail at the same time, the %s one first',
  async (earlier) => {
    const [first, second] = [begin(['first']), begin(['second'])]
    const order = earlier === 'first' ? [first, second] : [second, first]
    for (const write of order) await write.fail()
    // If the first fails first, the list is already `second`, so nothing is undone but a read is
    // due; the second then puts back `first`, and the read corrects it. If the second fails first,
    // each undo finds its own list, and the steps lead from `second` over `first` to `stored`
    // without a read.
    await expect.poll(() => shown).toEqual(earlier === 'first' ? ['read'] : ['stored'])
  },
)

test('reads the rows again when another write began in the meantime', async () => {
  const reading = Promise.withResolvers<List>()
  get.mockReturnValueOnce(reading.promise)
  const first = begin(['first'])
  told(['old'])
  await first.succeed()
  const second = begin(['second'])
  // This answer arrives while the second write is pending, so it is dropped and marks another read
  // as due.
  reading.resolve(['without the second'])
  await reading.promise
  expect(shown).toEqual(['second'])
  await second.succeed()
  await expect.poll(() => shown).toEqual(['read'])
})
