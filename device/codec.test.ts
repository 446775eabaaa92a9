/*
 * Sends values through an encoder and a decoder and compares what arrives with what was sent. The
 * frames go in order to one decoder, which keeps unfinished values between them. Further tests
 * limit the frame size and reuse an encoder after it has thrown.
 */
import { expect, test } from 'vitest'
import { Decoder, Encoder } from './codec.ts'

function thereAndBack(value: unknown): unknown {
  const received: unknown[] = []
  const decoder = new Decoder((whole) => received.push(whole))
  for (const frame of new Encoder().encode(value)) decoder.read(frame)
  // However many frames the value took, the decoder must hand it over once, when its outermost
  // container is complete.
  expect(received).toHaveLength(1)
  return received[0]
}

/**
 * Items wrap at 256, so item 300 is 44. The length gives three parts of 98,304 bytes and one of
 * 5,088, which the decoder must join.
 */
const manyBytes = Uint8Array.from({ length: 300_000 }, (_, index) => index)

test.each([
  ['numbers', [0, -0, 1, 239, 240, -1, 2 ** 31 - 1, 2 ** 31, 2 ** 53, 0.1, Number.NaN, -Infinity]],
  ['64-bit integers and longer', [0n, 2n ** 63n - 1n, -(2n ** 63n), 2n ** 63n, -(10n ** 40n)]],
  ['texts', ['', 'Zürich', '日本 🚀', '\ufeffmarked', '\0']],
  ['texts cut within a character', ['ok', '🚀'[0], '"\\', '🚀'[1]]],
  ['nothing of each kind', [null, undefined, '', [], {}, new Uint8Array(), { there: undefined }]],
  ['bytes among others', { a: new Uint8Array([1, 2]), b: [new Uint8Array([3]), 'c'], d: 4 }],
  ['bytes that are longer than a frame', [manyBytes, 1]],
  ['keys of every object', JSON.parse('{"__proto__": {"a": 1}, "constructor": 2, "1": 3}')],
  ['one text that is longer than a frame', ['ä'.repeat(200_000), 1]],
])('%s arrive as they were', (_, value) => {
  expect(thereAndBack(value)).toStrictEqual(value)
})

test('rows arrive whole in frames that a page reads without a pause', () => {
  const rows = Array.from({ length: 5_000 }, (_, row) => [
    BigInt(row),
    `name ${row}`,
    { row },
    null,
  ])
  const frames = new Encoder().encode(rows)
  expect(Math.max(...frames.map((frame) => frame.length))).toBeLessThan(200_000)
  expect(thereAndBack(rows)).toStrictEqual(rows)
})

test('what is not plain fails the message, and the next one is whole', () => {
  // A refused value leaves steps behind in this encoder, which the next `encode` clears first.
  const encoder = new Encoder()
  expect(() => encoder.encode([1, new Date()])).toThrow(TypeError)
  expect(() => encoder.encode([1, new Map()])).toThrow(TypeError)
  const decoder = new Decoder((value) => expect(value).toEqual({ a: 1 }))
  for (const frame of encoder.encode({ a: 1 })) decoder.read(frame)
  // Two throws and one decoded value; without this count, a callback that never ran would pass.
  expect.assertions(3)
})
