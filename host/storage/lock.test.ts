/*
 * Checks that a lock excludes others within one process and between two. Three callers compete in
 * the first test; the second kills a child process that holds the lock.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'
import { tryLock } from './lock.ts'

test('a lock is held by one at a time, until its signal is aborted', async () => {
  const { files, system } = testDevice()
  const path = join((await system.directories()).data, 'new', 'a.lock')
  const events: string[] = []
  const hold = (name: string) => {
    const release = new AbortController()
    const held = Promise.withResolvers<void>()
    const ended = files.lock(
      path,
      () => {
        events.push(`${name} holds`)
        held.resolve()
      },
      release.signal,
    )
    // The expectation is attached at once, so the rejection that follows an abort is handled from
    // the start.
    return {
      held: held.promise,
      ended: expect(ended).rejects.toMatchObject({ kind: 'cancelled' }),
      release,
    }
  }
  const first = hold('first')
  await first.held
  const [second, impatient] = [hold('second'), hold('impatient')]
  impatient.release.abort()
  await impatient.ended
  // Noted before the abort, so `second holds` can only come after it if the lock was really kept.
  events.push('first ends')
  first.release.abort()
  await Promise.all([first.ended, second.held])
  second.release.abort()
  await second.ended
  expect(events).toEqual(['first holds', 'first ends', 'second holds'])
})

test('a lock is free when its holder has died', async () => {
  const path = join(temporaryFolder(), 'a.lock')
  const module = new URL('lock.ts', import.meta.url)
  // The release function stays on `globalThis`, since the lock goes when it is collected, and the
  // interval keeps the child alive.
  const script = `import { tryLock } from '${module}'
    globalThis.release = tryLock(${JSON.stringify(path)})
    process.stdout.write('held')
    setInterval(() => {}, 1000)`
  const holder = spawn(process.execPath, ['--input-type=module', '-e', script])
  await once(holder.stdout, 'data')
  expect(tryLock(path)).toBeUndefined()
  holder.kill('SIGKILL')
  await once(holder, 'exit')
  const release = tryLock(path)
  expect(release).toBeDefined()
  release?.()
})
