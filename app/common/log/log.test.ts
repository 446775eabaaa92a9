import { expect, onTestFinished, test, vi } from 'vitest'
import { DeviceError } from '../../../device/device-error.ts'
import { MessageException, SystemDownloadException } from '../exceptions.ts'
import { compactError } from './compact-error.ts'
import { hideAddresses } from './hide-addresses.ts'
import { CommonPrint } from './log.ts'

test('tells each line to its followers, and does not fail when one of them does', () => {
  const toConsole = vi.spyOn(console, 'warn').mockReturnValue()
  const failure = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  const log = new CommonPrint()
  log.follow(() => {
    throw new Error('broken')
  })
  const lines: string[][] = []
  const stop = log.follow((...line) => lines.push(line))

  log.log('https://torvane.test/sub?token=secret failed', 'warning')
  stop()
  log.log('unheard', 'warning')

  expect(lines).toEqual([['[APP] https://torvane.test/… failed', 'warning']])
  expect(toConsole.mock.calls[0]).toEqual([lines[0]?.[0]])
  expect(failure).toHaveBeenCalledTimes(2)
})

test.each([
  ['at https://user:pass@host.test:8443/a?b#c, again', 'at https://host.test:8443/…, again'],
  ['(https://host.test)', '(https://host.test)'],
  ['ws://[::1]:80/?key=1.', 'ws://[::1]:80/….'],
  ['https://user:pa/ss@host.test', 'https://…'],
  ['https://host.test?token=1', 'https://host.test/…'],
  ['ss://c2VjcmV0@host.test:1 or vmess://c2VjcmV0', 'ss://… or vmess://…'],
  ['torvane://install-config?url=https://host.test/s', 'torvane://…'],
  ['no address: a//b', 'no address: a//b'],
])('hides the secret parts of addresses: "%s" becomes "%s"', (text, shown) => {
  expect(hideAddresses(text)).toBe(shown)
})

test.each([
  [new DeviceError('http', 'x', { code: 'connect-timeout' }), 'DeviceError(connect-timeout)'],
  [
    new DeviceError('http', 'x', { code: 'bad-response', details: { status: 502 } }),
    'DeviceError(bad-response, HTTP 502)',
  ],
  [new DeviceError('file-system', 'The disk is full'), 'DeviceError: The disk is full'],
  [new MessageException('Pick a line first'), 'Pick a line first'],
  [new SystemDownloadException(), 'SystemDownloadException: null'],
  ['plain text', 'plain text'],
])('puts an error in one line: %s', (error, line) => {
  expect(compactError(error)).toBe(line)
})
