/*
 * Checks which entries the icon cache gives up when its limit, here 10 bytes, is exceeded.
 */
import { expect, it } from 'vitest'
import { IconBytesCache } from './bytes-cache.ts'

it('forgets what was used longest ago, and never keeps what is too large by itself', () => {
  const cache = new IconBytesCache(10)
  const kept = () => ['a', 'b', 'c', 'none'].filter((source) => cache.has(source))
  cache.set('a', new Uint8Array(4))
  cache.set('b', new Uint8Array(4))
  cache.set('none', null)
  // Reading 'a' makes 'b' the oldest, so 'b' goes when 'c' brings the sum to 12.
  cache.get('a')
  cache.set('c', new Uint8Array(4))
  expect(kept()).toEqual(['a', 'c', 'none'])
  // At 11 bytes it exceeds the limit alone; the earlier 'a' goes too, and the others stay.
  cache.set('a', new Uint8Array(11))
  expect(kept()).toEqual(['c', 'none'])
})
