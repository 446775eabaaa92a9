/*
 * Draws glyphs large on white paper and checks how much ink lies at chosen places, through both
 * ways that `GlyphIcon` draws: as one path and as masked layers. The last test follows the
 * animations of an `AnimatedGlyph` through changes of its selection.
 */
import { expect, test } from 'vitest'
import { pixelsOf } from '../testing/pixels.ts'
import { show } from '../testing/show.tsx'
import { AnimatedGlyph } from './animated-glyph.tsx'
import { GlyphIcon, type GlyphIconProps } from './glyph-icon.tsx'
import { Glyphs } from './glyphs.ts'

type Inks = [x: number, y: number, ink: number][]

/**
 * Places are in units of the glyph's own box. The circle of `clear` has a radius of 8.8 around 12,
 * so 3.2 lies on its outline, while its details cross at 12, 12. Two strokes of half black, one
 * over the other, would give 0.75 where `close` crosses. A chevron that turns round moves its ink
 * from 14.8 to 24 - 14.8 = 9.2.
 */
const cases: [string, GlyphIconProps & { dir?: string }, Inks][] = [
  [
    'an outline with its details in it',
    { glyph: Glyphs.clear },
    [
      [3.2, 12, 1],
      [12, 12, 1],
      [12, 7, 0],
    ],
  ],
  [
    'the same when it can be filled',
    { glyph: Glyphs.clear, fill: 0 },
    [
      [3.2, 12, 1],
      [12, 12, 1],
      [12, 7, 0],
    ],
  ],
  [
    'a half filled body without details',
    { glyph: Glyphs.clear, fill: 0.5 },
    [
      [3.2, 12, 1],
      [7, 12, 1],
      [12, 12, 0],
    ],
  ],
  [
    'a filled body with its details cut out',
    { glyph: Glyphs.clear, fill: 1 },
    [
      [3.2, 12, 1],
      [12, 7, 1],
      [12, 12, 0],
    ],
  ],
  [
    'a thin colour that is no darker where lines cross',
    { glyph: Glyphs.close, color: 'rgb(0 0 0 / 0.5)' },
    [
      [8, 8, 0.5],
      [12, 12, 0.5],
    ],
  ],
  ['a glyph that points along the text', { glyph: Glyphs.chevron }, [[14.8, 12, 1]]],
  ['the same where text runs to the left', { glyph: Glyphs.chevron, dir: 'rtl' }, [[9.2, 12, 1]]],
  ['another that does not turn', { glyph: Glyphs.check, dir: 'rtl' }, [[19.2, 6.9, 1]]],
]

test.each(cases)('draws %s', async (_, { dir, ...props }, inks) => {
  show(
    <div id="paper" dir={dir} style={{ width: 240, height: 240, background: 'white' }}>
      <GlyphIcon color="black" {...props} size={240} />
    </div>,
  )
  const at = await pixelsOf(document.getElementById('paper')!)
  // At a size of 240, one unit of the box is 10 pixels.
  for (const [x, y, ink] of inks) expect(1 - at(10 * x, 10 * y)[0] / 255).toBeCloseTo(ink, 1)
})

test('a glyph fills and pops when it becomes selected, and a running pop is left alone', () => {
  const select = (selected: boolean) =>
    show(<AnimatedGlyph glyph={Glyphs.clear} selected={selected} />)
  const icon = () => document.querySelector('main svg')!
  const pops = () => icon().parentElement!.getAnimations()
  const fillings = () => icon().getAnimations()
  select(true)
  expect([...pops(), ...fillings()]).toEqual([])
  select(false)
  expect(pops()).toEqual([])
  expect(fillings()).toHaveLength(1)
  select(true)
  const [pop] = pops()
  expect(pop).toBeDefined()
  // No time passes between these calls, so the first pop is still running and has to remain the
  // only one.
  select(false)
  select(true)
  expect(pops()).toEqual([pop])
})
