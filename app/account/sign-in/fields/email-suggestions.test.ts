/*
 * Checks the addresses suggested for typed text, in order and without duplicates.
 */
import { expect, test } from 'vitest'
import { platformEmailSuggestions } from './email-suggestions.ts'

/**
 * The first and last differ only in case, so the expected lists hold the first spelling alone.
 */
const remembered = ['Ann@home.test', 'bob@gmail.com', 'ann@HOME.test']

test.each([
  ['', ['Ann@home.test', 'bob@gmail.com']],
  ['ann@home.test ', ['Ann@home.test', 'bob@gmail.com']],
  ['Bob@G', ['bob@gmail.com']],
  ['Eve@Y', ['Eve@yahoo.com', 'Eve@yandex.ru']],
  ['eve@qq.com', []],
  ['@g', ['bob@gmail.com']],
  ['eve@@', []],
  ['e ve', []],
])('for "%s" it suggests %j', (typed, expected) => {
  expect(platformEmailSuggestions(typed, remembered).map(({ email }) => email)).toEqual(expected)
})
