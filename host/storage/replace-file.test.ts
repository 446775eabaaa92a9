/*
 * Checks how a replacement copes with a rename that is refused and a folder flush that fails, by
 * overriding single calls of otherwise real file functions.
 */
import { type FileHandle, open, readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../testing/test-device.ts'
import { replaceFile } from './replace-file.ts'

// With `spy`, the real functions still run, except for the calls that a test overrides.
vi.mock(import('node:fs/promises'), { spy: true })

test('a replacement that is refused for a moment is tried again', async () => {
  const file = join(temporaryFolder(), 'file')
  const refusal = new Error('Another program holds the file')
  // Two refusals and then the real rename make three calls, with a wait of 50 ms after each
  // refusal.
  vi.mocked(rename).mockRejectedValueOnce(refusal).mockRejectedValueOnce(refusal)
  await replaceFile(file, 'text')
  expect(await readFile(file, 'utf8')).toBe('text')
  expect(rename).toHaveBeenCalledTimes(3)
})

test('a replacement fails when the disk may have lost it, but not where folders can’t be flushed', async () => {
  const replaceWith = async (code: string) => {
    const sync = vi.fn().mockRejectedValue(Object.assign(new Error(code), { code }))
    const folder = { sync, [Symbol.asyncDispose]: async () => {} } as unknown as FileHandle
    vi.mocked(open).mockResolvedValueOnce(folder)
    const file = join(temporaryFolder(), 'file')
    await replaceFile(file, 'text')
    // The flush swallows EINVAL, so the content alone wouldn't show that it was tried.
    expect(sync).toHaveBeenCalledOnce()
    return await readFile(file, 'utf8')
  }
  expect(await replaceWith('EINVAL')).toBe('text')
  await expect(replaceWith('EIO')).rejects.toThrow('EIO')
})
