/*
 * Checks the lock within one process, where others wait for it or give up, and between two
 * processes, one of which is killed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { tryLock } from './lock.ts'
import { temporaryFolder, testDevice } from './testing/test-device.ts'

test('a lock is held by one at a time, for as long as its signal says', async () => {
  const { files, system } = testDevice()
  const path = join((await system.directories()).data, 'new', 'a.lock')
  const events: string[] = []
  // `push` returns the new length, which is never 0 here, so the lock is released as soon as its
  // turn is noted.
  const hold = async (name: string) => {
    const release = new AbortController()
    await files.lock(path, () => events.push(`${name} holds`) && release.abort(), release.signal)
  }
  const first = new AbortController()
  const held = Promise.withResolvers<void>()
  const firstEnds = files.lock(path, held.resolve, first.signal)
  // The others may ask only once the first has the lock, or the order of events would be open.
  await held.promise
  const waiting = hold('second')
  const impatient = new AbortController()
  // Giving up resolves the promise without running the action, so "never" must be missing from the
  // events.
  const givesUp = files.lock(path, () => events.push('never'), impatient.signal)
  impatient.abort()
  await givesUp
  events.push('first ends')
  first.abort()
  await Promise.all([firstEnds, waiting])
  expect(events).toEqual(['first ends', 'second holds'])
})

test('a lock is free when its holder has died', async () => {
  const path = join(temporaryFolder(), 'a.lock')
  const module = new URL('lock.ts', import.meta.url)
  // The timer keeps the process alive, and the output comes after `tryLock`, so its arrival tells
  // that the lock is taken.
  const script = `import { tryLock } from '${module}'
    globalThis.release = tryLock(${JSON.stringify(path)})
    process.stdout.write('held')
    setInterval(() => {}, 1000)`
  const holder = spawn(process.execPath, ['--input-type=module', '-e', script])
  await once(holder.stdout, 'data')
  expect(tryLock(path)).toBeUndefined()
  // SIGKILL can't be caught: the holder has no chance to release anything itself.
  holder.kill('SIGKILL')
  await once(holder, 'exit')
  const release = tryLock(path)
  expect(release).toBeDefined()
  release?.()
})
