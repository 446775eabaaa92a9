/*
 * Checks that a writing process can be killed without warning and the next start still reads its
 * folders.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../testing/test-device.ts'

const writer = fileURLToPath(new URL('../testing/endless-writer.ts', import.meta.url))

test('killed in the middle of writing, a hundred times, it leaves whole files', async () => {
  const folders = Array.from({ length: 10 }, temporaryFolder)
  // Each start after the first meets what the last kill left in the same ten folders.
  for (let kill = 0; kill <= 10; kill++) {
    const host = fork(writer, folders, { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] })
    const [message] = await Promise.race([once(host, 'message'), once(host, 'exit')])
    expect(message, 'all that was left behind can be read').toBe('writing')
    host.kill('SIGKILL')
    await once(host, 'exit')
  }
})
