/*
 * Checks which error `issue` reports first for given settings, and how stored settings are read.
 */
import { expect, test } from 'vitest'
import { issue, Socks5ChainConfig } from './socks5-chain-config.ts'

// Each row changes a valid configuration. Port 0 with an empty host gives 'port', since the port
// is checked first. "é" takes two bytes in UTF-8, so 127 of them fit the limit of 255 bytes and
// 128 don't.
test.each<[Partial<Socks5ChainConfig>, ReturnType<typeof issue>]>([
  [{}, null],
  [{ host: ' Proxy.Example.com ' }, null],
  [{ host: '192.0.2.1', username: 'me', password: 'é'.repeat(127) }, null],
  [{ host: '[2001:db8::1]' }, null],
  [{ host: '2001:db8::1' }, null],
  [{ port: 0, host: '' }, 'port'],
  [{ port: 65536 }, 'port'],
  [{ host: ' ', username: 'me' }, 'host'],
  [{ host: 'socks5://proxy.example.com' }, 'host'],
  [{ host: 'me@proxy.example.com' }, 'host'],
  [{ host: 'proxy.example.com:1080' }, 'host'],
  [{ host: '2001:db8::1::2' }, 'host'],
  [{ host: 'пример.test' }, 'host'],
  [{ username: 'me' }, 'authentication'],
  [{ username: 'me', password: 'é'.repeat(128) }, 'authentication'],
])('%j has the issue %s', (fields, expected) => {
  const config = { ...Socks5ChainConfig.defaults, host: 'proxy.example.com', ...fields }
  expect(issue(config)).toBe(expected)
})

test('is on only when that was stored as such', () => {
  // A wrong type turns `enabled` off quietly, but makes `port` throw.
  expect(Socks5ChainConfig.fromJson({ enabled: 'true' })).toEqual(Socks5ChainConfig.defaults)
  expect(() => Socks5ChainConfig.fromJson({ port: '1080' })).toThrow('port: expected a number')
})
