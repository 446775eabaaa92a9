/*
 * Holds the quick reader to the results of the yaml library, apart from numbers whose digits would
 * be lost, which stay text.
 */
import { expect, it } from 'vitest'
import { parse } from 'yaml'
import { readYaml } from './yaml.ts'

it.for([
  'rules:\n  - DOMAIN,a.com,X\n  # why\n\n  - IP-CIDR6,fc00::/7,X\nmode: rule',
  'rules:\n- DOMAIN,a.com,X\n- "MATCH,X"\nmode: rule',
  '"rules": ["A,b", "c"]\n"mode": "rule"\n',
  'rules:\n  - DOMAIN,a.com,X # why\n  - MATCH,X',
  'rules:\n  - DOMAIN,a.com,\n    X\n  - MATCH,X',
  'rules:\n  - {a, b: c}\n  - key, one: value',
  'rules:\n  - true\n  - 1,2\nproxies:\n  - {"name": "a, b"}\n',
  'rules:\r\n  - DOMAIN,a.com,X\r\nmode: rule\r\n',
  'rules: []\nlist: &a [1]\nother: *a',
])('reads as the library does: %s', (text) => {
  expect(readYaml(text)).toEqual(parse(text))
})

// A value becomes a number only if printing that number gives the same text: 443 and 1.5 do, but
// 0123 would print as 123 and 1e5 as 100000.
it('keeps every digit of a password', () => {
  const text = 'a: 0123\nb: 12345678901234567890\nc: 1e5\nd: 443\ne: 1.5'
  expect(readYaml(text)).toEqual({ a: '0123', b: '12345678901234567890', c: '1e5', d: 443, e: 1.5 })
})

// Each list read ahead leaves "rules: []" in the text for the library, so it still sees the key
// twice.
it('refuses a key that stands there twice', () => {
  expect(() => readYaml('rules:\n  - A,b\nrules:\n  - C,d')).toThrow('unique')
})
