import { readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../testing/test-device.ts'
import { replaceFile } from './replace-file.ts'

vi.mock(import('node:fs/promises'), { spy: true })

test('a replacement that is refused for a moment is tried again', async () => {
  const file = join(temporaryFolder(), 'file')
  const refusal = new Error('Another program holds the file')
  vi.mocked(rename).mockRejectedValueOnce(refusal).mockRejectedValueOnce(refusal)
  await replaceFile(file, 'text')
  expect(await readFile(file, 'utf8')).toBe('text')
  expect(rename).toHaveBeenCalledTimes(3)
})
