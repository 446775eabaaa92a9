/*
 * Checks which texts pass as web addresses, judged by the parsed host, and which as share links.
 */
import { expect, test } from 'vitest'
import { isShareLink, webUri } from './web-uri.ts'

test.each([
  ['https://user:p@ss@Host.test/a?b', 'host.test'],
  ['ftp://host.test', 'host.test'],
  ['https://[::1]:80/', '[::1]'],
  ['https:///icon.png', undefined],
  ['https:host.test', undefined],
  ['https://ho\nst.test', undefined],
  ['ssh://host.test', undefined],
  ['host.test', undefined],
])('finds in %j the host %s', (text, host) => {
  expect(webUri(text)?.hostname).toBe(host)
})

test.each([
  ['vless://a@host.test:1#x', true],
  ['HY2+REALM://x', true],
  ['ss://', false],
  ['https://host.test', false],
  ['ss://a\nss://b', false],
])('knows whether %j is a share link', (text, is) => {
  expect(isShareLink(text)).toBe(is)
})
