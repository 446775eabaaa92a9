/*
 * Checks how names are taken apart into country, title, route and traffic rate, and when the
 * catalog entry of a line overrides its name. Tables cover the parsing of bare names, and a shared
 * catalog entry is varied field by field for the overrides.
 */
import { expect, test } from 'vitest'
import {
  lineCountryCode,
  simpleLineCountry,
  simpleLineLabel,
  simpleLineName,
  simpleLineRate,
  simpleLineRoute,
  simpleLineTitle,
} from './line-name.ts'
import { listedLine } from './testing/listed-line.ts'

// "-vless-1" stays whole because its protocol is at index 0, and "node-ssh" because "ss" must end
// there or be followed by a separator. The last case has four title parts, so "Relay" is dropped
// between the name "US · East" and the detail "3".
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

// The first part of a title is never read as a route, so "relay" alone tells nothing.
// "Tokyo-relay-ss" is a relay, but nothing follows the word, so its label is null.
test.each([
  ['🇭🇰 HK-IEPL-Relay SG-trojan', 'relay', 'SG'],
  ['🇺🇸US-Seattle-02-直连-ss', 'direct', null],
  ['🇯🇵 Tokyo-01-vless', null, null],
  ['Tokyo-relay-ss', 'relay', null],
  ['relay', null, null],
])('the name %s tells the route', (line, kind, relayLabel) => {
  expect(simpleLineRoute(line)).toEqual({ kind, relayLabel })
})

const listed = listedLine('🇯🇵 JP-Tokyo-Relay SG-vless')

test('what the service tells of a line counts for more than its name', () => {
  const { name } = listed
  expect(simpleLineLabel(name, listed)).toBe('JP')
  expect(simpleLineLabel(name, { ...listed, displayName: '🇯🇵 A-ss' })).toBe('🇯🇵 A-ss')
  expect(simpleLineLabel('🇯🇵')).toBe('🇯🇵')
  expect(lineCountryCode(name, listed)).toBe('JP')
  expect(lineCountryCode(name, { ...listed, countryCode: 'SG' })).toBe('SG')
  // The entry's `relay` flag decides the kind even though the name says "Relay SG". A direct line
  // takes no relay label from its name.
  expect(simpleLineRoute(name, listed)).toEqual({ kind: 'direct', relayLabel: null })
  expect(simpleLineRoute(name, { ...listed, relayLabel: 'Osaka' }).relayLabel).toBe('Osaka')
  expect(simpleLineRoute(name, { ...listed, relay: true }).relayLabel).toBe('SG')
})

// Rates are rounded to hundredths first: 1.005 * 100 is slightly below 100.5 in floating point and
// becomes 100, so no text, while 1.006 becomes 101.
test.each([
  [0.5, null],
  [1.005, null],
  [1.006, '1.01x'],
  [1.1, '1.1x'],
  [1.25, '1.25x'],
  [1.999, '2x'],
  [10, '10x'],
  [2 ** 64, '—'],
])('traffic that counts %s times', (rate, text) => {
  expect(simpleLineRate({ ...listed, rate })).toBe(text)
})
