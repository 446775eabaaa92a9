/*
 * Checks which texts normalise to a routing domain and which give null.
 */
import { expect, test } from 'vitest'
import { normalizeRoutingDomain } from './domain-route.ts'

const label = 'a'.repeat(63)
/**
 * Three labels of 63, three dots and 61 more characters make 253, the longest name allowed. A
 * leading "*." isn't counted.
 */
const longest = `${label}.${label}.${label}.${'a'.repeat(61)}`

test.each([
  [' Shop.TEST. ', 'shop.test'],
  ['*.Shop.test', '*.shop.test'],
  ['xn--bcher-kva.test', 'xn--bcher-kva.test'],
  ['1.2.3.a4', '1.2.3.a4'],
  [`*.${longest}`, `*.${longest}`],
  [`${longest}a`, null],
  [`${label}a.test`, null],
  ['*.test', null],
  ['10.0.0.1', null],
  ['a..test', null],
  ['-a.test', null],
  ['a-.test', null],
  ['a_b.test', null],
  ['*.*.a.test', null],
  ['a.test..', null],
])('"%s" is routed as %s', (text, domain) => {
  expect(normalizeRoutingDomain(text)).toBe(domain)
})
