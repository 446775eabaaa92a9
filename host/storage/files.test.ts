/*
 * Checks the file access of a test device against real folders on disk. Each test asks for
 * temporary folders of its own, works on them through `files`, and looks at the results through
 * `files` again or straight through `node:fs`. Covered are reading what isn't there, plain and
 * atomic writing, the bounds of the allowed places, and the unpacking of compressed files.
 */
import { readdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { deflateSync, gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'

function filesIn(dataFolder: string, picked: string[] = []) {
  return testDevice({ dataFolder, picked }).files
}

test('a missing file reads as nothing, and anything else that fails says what', async () => {
  const folder = temporaryFolder()
  const files = filesIn(folder)
  const missing = join(folder, 'none', 'here')
  expect(await files.stat(missing)).toBeUndefined()
  expect(await files.readText(missing)).toBeUndefined()
  expect(await files.readBytes(missing)).toBeUndefined()
  expect(await files.readStart(missing, 5)).toBeUndefined()
  expect(await files.list(missing)).toEqual([])
  await files.remove(missing)
  await expect(files.readText(folder)).rejects.toMatchObject({
    kind: 'file-system',
    code: 'EISDIR',
  })
  // Unlike the reads above, `sha256` doesn't turn a missing file into undefined: there is no hash
  // to give.
  await expect(files.sha256(missing)).rejects.toMatchObject({ code: 'ENOENT' })
})

test('what is written is there, whole or in part', async () => {
  const folder = temporaryFolder()
  const files = filesIn(folder)
  const file = join(folder, 'made', 'on the way', 'file')
  // The first text takes 35 bytes and the next only 24, so a leftover tail would show in the reads
  // and the size below.
  await files.write(file, 'a longer text that was there before')
  await files.write(file, 'Zürich 🚀 über alles')
  expect(await files.readStart(file, 6)).toBe('Zürich')
  expect(await files.readStart(file, 100)).toBe('Zürich 🚀 über alles')
  // The text has 20 UTF-16 units but 24 bytes: each `ü` takes two and the rocket four.
  expect(await files.stat(file)).toMatchObject({ kind: 'file', size: 24 })
  await files.write(file, new Uint8Array([0, 255]))
  expect(await files.readBytes(file)).toStrictEqual(new Uint8Array([0, 255]))
  expect(await files.sha256(file)).toBe(
    '06eb7d6a69ee19e5fbdf749018d3d2abfa04bcbd1365db312eb86dc7169389b8',
  )
  await files.write(join(folder, 'made', 'B'), '')
  await files.write(join(folder, 'made', 'a'), '')
  expect(await files.list(join(folder, 'made'))).toEqual(['B', 'a', 'on the way'])
  await files.remove(join(folder, 'made'))
  expect(await files.stat(join(folder, 'made'))).toBeUndefined()
})

test('a file is replaced in one step, or stays as it was', async () => {
  const folder = temporaryFolder()
  const files = filesIn(folder)
  const file = join(folder, 'deep', 'file')
  // All three start at once; the order of the calls decides which text stays.
  await Promise.all(['first', 'second', 'third'].map((text) => files.writeAtomically(file, text)))
  expect(await files.readText(file)).toBe('third')
  await files.copyAtomically(file, join(folder, 'copy'))
  expect(await files.readText(join(folder, 'copy'))).toBe('third')
  await expect(files.copyAtomically(join(folder, 'none'), file)).rejects.toMatchObject({
    code: 'ENOENT',
  })
  expect(await files.readText(file)).toBe('third')

  // A directory with content can't give way to a file, so the replacement has to fail.
  const inTheWay = join(folder, 'full')
  await files.write(join(inTheWay, 'file'), '')
  await expect(files.writeAtomically(inTheWay, 'text')).rejects.toMatchObject({
    kind: 'file-system',
  })
  // The exact list shows that neither failure left a half-written file beside the targets.
  expect(readdirSync(folder).sort()).toEqual(['copy', 'deep', 'full', 'torvane-temporary'])
})

test('only the places of the app can be touched, whatever links say', async () => {
  const [folder, outside, picked] = [temporaryFolder(), temporaryFolder(), temporaryFolder()]
  const files = filesIn(folder, [join(picked, 'chosen')])
  writeFileSync(join(outside, 'secret'), 'secret')
  symlinkSync(outside, join(folder, 'link'))
  symlinkSync(join(outside, 'not yet there'), join(folder, 'dangling'))
  // In turn: a file outside, a neighbour of the data folder, a sibling that merely begins with the
  // folder's name, a way through a link, a link to a file that doesn't exist yet, and a neighbour
  // of the picked file.
  for (const path of [
    join(outside, 'secret'),
    join(folder, '..', 'other'),
    `${folder}-beside`,
    join(folder, 'link', 'secret'),
    join(folder, 'dangling'),
    join(picked, 'beside'),
  ]) {
    const refusal = { kind: 'file-system', code: 'EACCES' }
    await expect(files.readText(path), path).rejects.toMatchObject(refusal)
    await expect(files.write(path, ''), path).rejects.toMatchObject(refusal)
    await expect(files.writeAtomically(path, ''), path).rejects.toMatchObject(refusal)
  }
  await expect(files.remove(join(folder, 'link', 'secret'))).rejects.toMatchObject({
    code: 'EACCES',
  })
  // The entry is judged by its parent, and the parent of the data folder lies outside.
  await expect(files.remove(folder)).rejects.toMatchObject({ code: 'EACCES' })
  // Removes the link itself. The list after it shows that what it pointed to is intact, and that
  // no write went through the dangling link.
  await files.remove(join(folder, 'link'))
  expect(readdirSync(outside)).toEqual(['secret'])
  await files.write(join(picked, 'chosen'), 'may be written')
})

test.each([
  ['gzip data', gzipSync('proxies: []'), 'proxies: []'],
  ['zlib data', deflateSync('proxies: []'), 'proxies: []'],
  ['a text that begins like zlib data', 'x^: 1', 'x^: 1'],
  [
    'damaged gzip data',
    Buffer.from([0x1f, 0x8b, 1, 2]),
    Buffer.from([0x1f, 0x8b, 1, 2]).toString(),
  ],
  ['nothing', '', ''],
])('inflates a file of %s', async (_, content, inflated) => {
  const folder = temporaryFolder()
  const { files } = testDevice({ dataFolder: folder })
  const file = join(folder, 'profile')
  await files.write(file, content)
  await files.decompressUnlabeled(file)
  expect(await files.readText(file)).toBe(inflated)
})

test('refuses a file that unpacks to more than any profile needs, and leaves it as it is', async () => {
  const folder = temporaryFolder()
  const { files } = testDevice({ dataFolder: folder })
  const file = join(folder, 'profile')
  // 65 MiB of zeros shrink to a small fraction and lie 1 MiB over the limit.
  const bomb = gzipSync(Buffer.alloc(65 * 1024 * 1024))
  await files.write(file, bomb)
  await expect(files.decompressUnlabeled(file)).rejects.toThrow('unpacks to more than')
  expect((await files.stat(file))?.size).toBe(bomb.length)
})
