// 5,000 lines in a second while a person looks at the log: adding them to the state, beside adding them to an array.
import { setTimeout } from 'node:timers/promises'
import { truncate } from '../app/common/fixed-list.ts'
import { appLog, type Log } from '../app/core/reports/log.ts'
import { StateContainer } from '../app/state/container/container.ts'
import { logsProvider } from '../app/state/logs.ts'
import { median } from './measuring/figures.ts'

const frames = 60
/**
 * Made in advance, so that the time to create the lines isn't measured.
 */
const lines = Array.from({ length: 5000 }, (_, index) => appLog(`Line ${index}`))
const state = new StateContainer()
const logs = state.notifier(logsProvider)
const array: Log[] = []
const copies = new Set<readonly Log[]>()
// A Set tells lists apart by identity, so its size is the number of different list objects that
// listeners were given.
state.listen(logsProvider, ({ list }) => copies.add(list))

const seconds = { array: [] as number[], state: [] as number[] }
for (let second = 0; second < 20; second++) {
  // Emptied for each second, so the number printed at the end belongs to the last one.
  copies.clear()
  const times = { array: 0, state: 0 }
  for (let frame = 0; frame < frames; frame++) {
    const start = (frame * lines.length) / frames
    const some = lines.slice(start, start + lines.length / frames)
    times.array += time(some, (line) => {
      array.push(line)
      truncate(array, 5000)
    })
    times.state += time(some, (line) => logs.add(line))
    // Ends the turn of the event loop, so that work put off until later can run between frames. It
    // falls outside both times.
    await setTimeout()
  }
  seconds.array.push(times.array)
  seconds.state.push(times.state)
}
state.dispose()

/**
 * With 20 values, the median is the upper of the two in the middle.
 */
const [arrayTime, stateTime] = [median(seconds.array), median(seconds.state)]
console.log(`${lines.length} lines in ${frames} frames, ${copies.size} copies of the list`)
console.log(`  array   ${arrayTime.toFixed(2)} ms`)
console.log(`  state   ${stateTime.toFixed(2)} ms, ${(stateTime / arrayTime).toFixed(1)} times`)

/**
 * Runs the whole batch between two readings of the clock, as a single line may be too quick to
 * measure.
 */
function time(some: readonly Log[], add: (line: Log) => void): number {
  const start = performance.now()
  for (const line of some) add(line)
  return performance.now() - start
}
