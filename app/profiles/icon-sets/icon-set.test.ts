import { expect, test } from 'vitest'
import { parseIconSet } from './icon-set.ts'

const at = (path: string) => `https://icons.example.com/${path}`

test('takes the icons that a page can load, each once, and names those without a name', () => {
  const icons = [
    { name: ' Japan ', url: at('jp.png') },
    { name: 'Japan again', url: at('jp.png') },
    { name: ' ', url: at('flags/Hong%20Kong.png?size=1') },
    { url: at('globe/') },
    { name: 5, url: 'HTTP://icons.example.com' },
    { name: 'Broken name', url: at('%zz') },
    { name: 'FTP', url: 'ftp://icons.example.com/a.png' },
    { name: 'No host', url: 'https:///a.png' },
    { name: 'No address' },
    'text',
  ]
  const set = parseIconSet(JSON.stringify({ name: ' Flags ', icons }))
  expect(set.name).toBe('Flags')
  expect(set.icons.map(({ name }) => name)).toEqual([
    'Japan',
    'Hong Kong.png',
    'globe',
    '',
    'Broken name',
  ])
})

test.each([
  ['[]', 'Not an icon set'],
  ['{"icons":{}}', 'Not an icon set'],
  ['{"icons":[]}', 'An icon set without icons'],
  ['{', 'The text is not valid JSON'],
])('refuses %s', (text, message) => {
  expect(() => parseIconSet(text)).toThrow(new SyntaxError(message))
})
