/*
 * Checks which text wins when several QR codes are read: the first usable one, be it a web URL, a
 * share link or the offer in an app link.
 */
import { expect, test } from 'vitest'
import { profileUrlFromQrCodes } from './app-link.ts'

const offer = (url: string) => `clash://install-config?url=${encodeURIComponent(url)}`

// In the second row the offer is passed over because `webUri` takes no `file:` URL.
test.each([
  [['', 'word', offer('https://host.test/s?a=1&b')], 'https://host.test/s?a=1&b'],
  [
    [offer('file:///etc/passwd'), 'torvane://activate', ' vless://id@host.test:1 '],
    'vless://id@host.test:1',
  ],
  [['torvane://other?url=https://host.test', 'mailto:a@host.test'], null],
  [['https://first.test', 'https://second.test'], 'https://first.test'],
])('finds in the codes %j the profile %s', (codes, url) => {
  expect(profileUrlFromQrCodes(codes)).toBe(url)
})
