/*
 * Exercises cards in a real browser, because presses, computed colours and painted pixels can't be
 * judged from the markup alone. The tests cover which handler a press reaches, how state picks the
 * colours, and how nested cards are layered.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import { pixelsOf } from '../testing/pixels.ts'
import { show } from '../testing/show.tsx'
import { TextButton } from './button.tsx'
import { Card, type CardProps } from './card.tsx'
import { Switch } from './switch.tsx'

test('a card is a button named by its content, and controls inside keep their presses', async () => {
  const pressed = vi.fn<(what: string) => void>()
  show(
    <Card selected onPressed={() => pressed('card')} padding={40}>
      <h2>Yearly</h2>
      <p>
        <TextButton onClick={() => pressed('button')}>Details</TextButton>
      </p>
      <Switch aria-label="Renew" value onChange={() => pressed('switch')} />
    </Card>,
  )
  await page.getByRole('button', { name: 'Details', exact: true }).click()
  await page.getByRole('switch').click()
  // Matching on `pressed` also checks that `selected` reaches assistive technology. The explicit
  // position replaces the default click at the centre of the button.
  await page
    .getByRole('button', { name: /^Yearly/, pressed: true })
    .click({ position: { x: 50, y: 60 } })
  // Relies on the click before it having left the focus on the card's button, which makes Enter
  // press the card a second time.
  await userEvent.keyboard('{Enter}')
  // The exact list also proves that a press on an inner control doesn't reach the card, as that
  // would add another 'card'.
  expect(pressed.mock.calls.flat()).toEqual(['button', 'switch', 'card', 'card'])
})

const onPressed = () => {}

// The last column is the expected `aria-disabled`, or null where there is no button. A card
// without a handler still has one, but disabled, and an error takes precedence over the fill for
// selection.
test.each<[string, CardProps, fill: string, text: string, takes: string | null]>([
  [
    'pressable',
    { onPressed, selected: true },
    'var(--level-card)',
    'var(--on-surface-variant)',
    'false',
  ],
  ['passive', { onPressed, passive: true }, 'var(--level-card)', 'var(--on-surface-variant)', null],
  ['idle', {}, 'var(--level-card)', 'rgb(from var(--on-surface) r g b / 0.38)', 'true'],
  [
    'filled',
    { onPressed, selected: true, fillsWhenSelected: true },
    'var(--primary)',
    'var(--on-primary)',
    'false',
  ],
  [
    'wrong',
    { onPressed, error: true, selected: true, fillsWhenSelected: true },
    'var(--error-container)',
    'var(--on-error-container)',
    'false',
  ],
])('the colours of a card that is %s', (_, props, fill, text, isDisabled) => {
  show(
    <>
      <Card id="card" {...props} />
      <div id="wanted" style={{ backgroundColor: fill, color: text }} />
    </>,
  )
  // Reading both elements through computed styles resolves the variables and relative colours to
  // final values, so the two can be compared.
  const colorsOf = (id: string) => {
    const { backgroundColor, color } = getComputedStyle(document.getElementById(id)!)
    return { backgroundColor, color }
  }
  expect(colorsOf('card')).toEqual(colorsOf('wanted'))
  // Without a button the chain gives undefined, which becomes the null of the passive row.
  expect(document.querySelector('#card button')?.ariaDisabled ?? null).toBe(isDisabled)
})

test('a card in a card lies a level higher, and a glyph shows on it', async () => {
  show(
    <Card passive>
      <Card passive id="inner">
        <GlyphIcon glyph={Glyphs.search} size={96} color="#f00" />
      </Card>
      <div id="wanted" style={{ height: 9, background: 'var(--level-block)' }} />
    </Card>,
  )
  const at = await pixelsOf(document.querySelector('#inner')!)
  // Compares a point of the inner card with the middle of a strip painted in the expected level.
  expect(at(150, 48)).toEqual((await pixelsOf(document.querySelector('#wanted')!))(150, 4))
  // One pure red pixel anywhere in the row is enough, so the test doesn't depend on the exact
  // shape of the glyph.
  expect(Array.from({ length: 96 }, (_, x) => at(x, 44))).toContainEqual([255, 0, 0])
})
