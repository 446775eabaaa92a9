import { expect, test } from 'vitest'
import { parseChannels } from './about-channels.ts'

const channel = { id: 'x', enabled: true, title: ' News ', url: 'https://news.test/a' }
const shown = { id: 'x', title: 'News', url: channel.url, description: '', icon: 'link' }

test.each([
  ['is there', channel, [shown]],
  ['is switched off', { ...channel, enabled: 1 }, []],
  ['has no name', { ...channel, title: ' ' }, []],
  ['would run a script', { ...channel, url: 'javascript:alert(1)' }, []],
  ['hides where it leads', { ...channel, url: 'https://bank.test@news.test/' }, []],
  ['has a space in its address', { ...channel, url: 'https://news.test/a b' }, []],
])('a channel that %s', (_, entry, expected) => {
  expect(parseChannels([entry, 'damaged'])).toEqual(expected)
})

test('takes the first of each id, and 50 at most', () => {
  expect(parseChannels([channel, { ...channel, title: 'Other' }])).toEqual([shown])
  const many = Array.from({ length: 60 }, (_, index) => ({ ...channel, id: `${index}` }))
  expect(parseChannels(many)).toHaveLength(50)
  expect(parseChannels({})).toEqual([])
})
