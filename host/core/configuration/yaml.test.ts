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
  '{\n"dns": {\n"nameserver": ["1.1.1.1"]\n},\n"mode": "rule"\n}',
  '{\ndns: {\nnameserver: ["1.1.1.1"]\n},\nmode: rule\n}',
])('reads as the library does: %s', (text) => {
  expect(readYaml(text)).toEqual(parse(text))
})

it('keeps every digit of a password', () => {
  const text = 'a: 0123\nb: 12345678901234567890\nc: 1e5\nd: 443\ne: 1.5\nf: [12345678901234567890]'
  const [b, c] = ['12345678901234567890', '1e5']
  expect(readYaml(text)).toEqual({ a: '0123', b, c, d: 443, e: 1.5, f: [b] })
})

it('lets many aliases refer to one anchor', () => {
  const groups = Array.from({ length: 200 }, (_, index) => `  g${index}: {<<: *all, use: *use}`)
  const text = ['all: &all {a: 1}', 'use: &use [b]', 'groups:', ...groups].join('\n')
  expect(readYaml(text)).toMatchObject({ groups: { g199: { a: 1, use: ['b'] } } })
})

const doubled = (name: number) => `${name}: &${name} [*${name - 1}, *${name - 1}]`

it.for([
  ['a key that stands there twice', 'rules:\n  - A,b\nrules:\n  - C,d', 'twice'],
  ['a part within itself', 'a: &a [*a]', 'too long'],
  [
    'few lines that stand for billions',
    ['0: &0 [x]', ...Array.from({ length: 40 }, (_, index) => doubled(index + 1))].join('\n'),
    'too long',
  ],
])('refuses %s', ([, text = '', why]) => {
  expect(() => readYaml(text)).toThrow(why)
})
