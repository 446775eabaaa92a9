// One value with many readers, changed again and again: the state container beside the bare signals it stands on.
import { effect, signal } from '@preact/signals-core'
import { StateContainer } from '../app/state/container/container.ts'
import { hold } from '../app/state/container/provide.ts'
import { median } from './measuring/figures.ts'

const readers = 2000
const changes = 50
const rounds = 100

const bare = signal(0)
const held = hold(0)
const state = new StateContainer()
/**
 * Adds up every value heard on each side, to check at the end that both did the same work.
 */
const heard = { bare: 0, contained: 0 }
for (let reader = 0; reader < readers; reader++) {
  // An effect also runs at once, but with the initial 0 that adds nothing to the sum.
  effect(() => {
    heard.bare += bare.value
  })
  state.listen(held, (value) => {
    heard.contained += value
  })
}

const times = { bare: [] as number[], contained: [] as number[] }
for (let round = 0; round < rounds; round++) {
  times.bare.push(time((change) => (bare.value = change)))
  times.contained.push(time((change) => state.notifier(held).set(change)))
}
state.dispose()
// Each round brings a reader 1 + 2 + ... + 50 = 1275, so 2000 readers over 100 rounds reach
// 255,000,000.
if (heard.bare !== heard.contained) throw new Error('The two heard different values.')

const [bareTime, containedTime] = [median(times.bare), median(times.contained)]
console.log(`${readers} readers, ${changes} changes`)
console.log(`  bare signals     ${bareTime.toFixed(1)} ms`)
console.log(
  `  state container  ${containedTime.toFixed(1)} ms, ${(containedTime / bareTime).toFixed(2)} times`,
)

function time(set: (value: number) => void): number {
  const start = performance.now()
  // Counting from 1 makes every set a real change, also between rounds, where 1 follows 50. A
  // signal tells its readers nothing when the value stays equal.
  for (let change = 1; change <= changes; change++) set(change)
  return performance.now() - start
}
