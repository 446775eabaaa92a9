/*
 * Checks SVG detection and the decoding of data addresses; a spy on the log tells a silent null
 * from a reported one.
 */
import { expect, test, vi } from 'vitest'
import { commonPrint } from '../log/log.ts'
import { getBase64, isSvg } from './image-address.ts'

test.each([
  ['data:image/svg+xml;utf8,<svg/>', true],
  ['data:image/png;base64,AA==', false],
  ['https://host.test/a/ICON.SVG?size=1', true],
  ['icons/a.svg', true],
  ['https://host.test/a?b=.svg', false],
])('knows whether %s is an SVG', (address, is) => {
  expect(isSvg(address)).toBe(is)
})

test('takes the bytes from a data address', () => {
  const log = vi.spyOn(commonPrint, 'log').mockReturnValue()
  // `+/8=` stands for 62, 63 and 60, in bits 111110 111111 111100, which regroup to 251 and 255.
  expect(getBase64('data:image/png;base64,+/8=')).toEqual(Uint8Array.of(251, 255))
  expect(getBase64('data:image/png;base64,')).toBeNull()
  expect(log).not.toHaveBeenCalled()
  // Three characters are no multiple of four, so `decodeBase64` throws.
  expect(getBase64('data:image/png;base64,+/8')).toBeNull()
  expect(log).toHaveBeenCalledWith(expect.stringContaining('invalid base64 data'), 'debug')
  log.mockRestore()
})
