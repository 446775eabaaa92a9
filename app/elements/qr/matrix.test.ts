/*
 * Checks the encoder against an independent decoder, then the limits of the versions and the
 * penalty rules. The round trips draw the modules as a picture and compare the decoded text with
 * the input.
 */
import decodeQR from 'qr/decode.js'
import { expect, it } from 'vitest'
import { QrMatrix } from './matrix.ts'
import { penaltyOf } from './penalty.ts'
import { blocksOf, sideOf, versions } from './versions.ts'

function readBack({ size, modules }: QrMatrix): string {
  // Each module becomes 4 × 4 pixels of four bytes, with a margin of four modules on every side.
  const width = (size + 8) * 4
  const data = new Uint8Array(width * width * 4).map((_, at) => {
    const [y, x] = [Math.floor(at / 4 / width), (at >> 2) % width]
    const [row, column] = [(y >> 2) - 4, (x >> 2) - 4]
    // Without the column check, a margin pixel would read a module of the neighbouring row. Rows
    // outside the code give undefined, which isn't dark.
    const isDark = column >= 0 && column < size && modules[row * size + column] === 2
    return isDark && at % 4 < 3 ? 0 : 255
  })
  return decodeQR({ width, height: width, data }, { effort: Infinity, timeLimit: Infinity })
}

it.each(['M', 'H'] as const)('fills each version at level %s so that another reads it', (level) => {
  for (const version of versions) {
    // Mode and length take 12 bits below version 10 and 20 from there on, so 2 or 3 bytes are left
    // out to fill the version to its last whole byte.
    const length = blocksOf(version, level).dataLength - (version < 10 ? 2 : 3)
    const text = Array.from({ length }, (_, at) => (at * at).toString(36).at(-1)).join('')
    const matrix = QrMatrix.encode(text, { highCorrection: level === 'H' })!
    expect([matrix.size, readBack(matrix)]).toEqual([sideOf(version), text])
  }
})

it.each(['a', 'café', '邀请 🎉 https://torvane.test/?code=Ab1'])('holds %j', (text) => {
  expect(readBack(QrMatrix.encode(text)!)).toBe(text)
})

// Version 1 at level M holds 128 bits: 14 letters need 12 + 112 = 124, and 15 need 132.
it.each([
  ['', 0, false, 21],
  ['a', 14, false, 21],
  ['a', 15, false, 25],
  ['a', 7, true, 21],
  ['a', 8, true, 25],
  // Both take two bytes; only the second needs the header that names UTF-8.
  ['é', 7, false, 21],
  ['Ā', 7, false, 25],
  ['a', 180, false, 53],
  ['a', 181, false, 57],
  ['a', 2331, false, 177],
  ['a', 2332, false, undefined],
  ['a', 1273, true, 177],
  ['a', 1274, true, undefined],
])('%j × %i, high correction %s, has a side of %s', (letter, count, highCorrection, size) => {
  expect(QrMatrix.encode(letter.repeat(count), { highCorrection })?.size).toBe(size)
})

it('counts penalties for areas, finder-like patterns and unequal shares', () => {
  const penalty = (...rows: string[]) =>
    penaltyOf({ size: rows.length, modules: Uint8Array.from(rows.join(''), Number) })
  // The penalties: 6 for the centre among eight equal neighbours, 3 for each of four squares, 100 without light
  // modules.
  expect(penalty('222', '222', '222')).toBe(6 + 4 * 3 + 100)
  // Seven equal rows give 5 centres amid equal neighbours, 12 squares in the wide stripe, a
  // finder-like run in each row, and 5 of 7 modules dark.
  const stripes = Array.from({ length: 7 }, () => '2122212')
  expect(penalty(...stripes)).toBeCloseTo(5 * 6 + 12 * 3 + 7 * 40 + 2 * (500 / 7 - 50))
})
