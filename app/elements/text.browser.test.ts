/*
 * Checks in a real layout that the text styles keep a Japanese word whole when a title wraps.
 */
import { expect, onTestFinished, test } from 'vitest'
import './text.css'

test('a Japanese word stays on one line where lines are balanced', () => {
  const { documentElement, body } = document
  const title = body.appendChild(document.createElement('p'))
  documentElement.lang = 'ja'
  onTestFinished(() => {
    title.remove()
    documentElement.lang = 'en'
  })
  title.textContent = '新しいバージョンがあります'
  // The 13 full-width characters need about 13em, so the title must wrap.
  Object.assign(title.style, { width: '12.5em', textWrap: 'balance' })
  const word = new Range()
  word.setStart(title.firstChild!, 3)
  word.setEnd(title.firstChild!, 8)
  expect(word.toString()).toBe('バージョン')
  // A range has a rectangle for each line it touches, so a broken word would give two.
  expect(word.getClientRects()).toHaveLength(1)
})
