/*
 * Checks that asking about a takeover removes its mark from the history entry and keeps the
 * entry's other values.
 */
import { expect, test } from 'vitest'
import { isTakingOver } from './take-over.ts'

test('a page takes over only once, and knows how many steps back it had before a reload', () => {
  history.replaceState({ depth: 2, takeOver: true }, '')
  expect(isTakingOver()).toBe(true)
  expect(isTakingOver()).toBe(false)
  expect(history.state).toEqual({ depth: 2 })
  history.replaceState(null, '')
})
