/*
 * Checks how a line's name is split into country, title, short name and detail.
 */
import { expect, test } from 'vitest'
import { simpleLineCountry, simpleLineName, simpleLineTitle } from './line-name.ts'

// In the last row, the title ends before "-SS "; of its four parts, "3" becomes the detail and
// "Relay" is dropped.
test.each([
  ['🇯🇵 JP-Tokyo-01-vless', 'JP', 'JP · Tokyo · 01', 'JP', '01'],
  ['HK-02', null, 'HK-02', 'HK-02', null],
  ['🇺🇸 US_LA-trojan', 'US', 'US · LA', 'US · LA', null],
  ['-vless-1', null, '-vless-1', '-vless-1', null],
  ['node-ssh', null, 'node-ssh', 'node-ssh', null],
  ['Line 🇯🇵', null, 'Line 🇯🇵', 'Line 🇯🇵', null],
  ['US-East-Relay-3-SS 2', null, 'US · East · Relay · 3', 'US · East', '3'],
])('%s', (line, country, title, name, detail) => {
  expect(simpleLineCountry(line)).toBe(country)
  expect(simpleLineTitle(line)).toBe(title)
  expect(simpleLineName(line)).toEqual({ name, detail })
})
