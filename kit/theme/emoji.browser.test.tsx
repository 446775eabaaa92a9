/*
 * Checks when the browser fetches the emoji font and how wide its glyphs are, by setting text at
 * 20 pixels and measuring it.
 */
import { expect, test } from 'vitest'
import { show } from '../testing/show.tsx'

const isAskedFor = (family: string) =>
  [...document.fonts].some((face) => face.family === family && face.status !== 'unloaded')

async function widthOf(text: string): Promise<number> {
  show(<span style={{ font: '20px var(--font)' }}>{text}</span>)
  const span = document.querySelector('span')!
  // Forces a layout, in which the browser finds out which fonts the text needs. Without it,
  // `ready` could settle before a load has begun.
  span.getBoundingClientRect()
  await document.fonts.ready
  return span.getBoundingClientRect().width
}

test('the emoji font is loaded only for an emoji, and draws each as one square', async () => {
  await widthOf('🇯🇵 Tokyo #1 * ©')
  expect(isAskedFor('Twemoji')).toBe(false)
  for (const emoji of ['🚀', '⚡', '❤️', '👍🏽', '👨‍👩‍👧', '🏴󠁧󠁢󠁳󠁣󠁴󠁿']) {
    expect(await widthOf(emoji), emoji).toBeCloseTo(20, 0)
  }
  expect(await widthOf('1')).toBeLessThan(15)
})
