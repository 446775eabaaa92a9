/*
 * Draws rows coloured through custom properties, and changes those colours in two ways: by
 * rendering another theme, or by writing the same values straight to the theme's element. The four
 * themes are made while the page loads, so a timed change doesn't include making a scheme;
 * `newScheme` times that apart.
 */
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { seededColorScheme } from '../kit/color/color-scheme.ts'
import { GlyphIcon } from '../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../kit/glyphs/glyphs.ts'
import { Theme } from '../kit/theme/theme.tsx'
import { themeData } from '../kit/theme/theme-data.ts'
import { themeProperties } from '../kit/theme/theme-properties.ts'
import { countLate } from './measuring/frames.ts'

/** 500 elements, each in colours of its own; every fourth is a glyph. */
const rows = Array.from({ length: 125 }, (_, row) => (
  <div key={row} style={{ background: 'var(--level-card)', font: 'var(--text-body)' }}>
    <b style={{ color: 'var(--on-surface)' }}>Line {row}</b>
    <GlyphIcon glyph={Glyphs.chevron} color="var(--on-surface-variant)" />
    <u style={{ color: 'var(--on-primary)', background: 'var(--primary)' }}>Connect</u>
  </div>
))
const themes = [0xfff47735, 0xff2f6fed, 0xff00897b, 0xff6750a4].map((seed) =>
  themeData(seededColorScheme('light', seed)),
)
/**
 * Only values written as hex colours are kept, so the way by hand leaves other theme properties
 * alone.
 */
const properties = themes.map((theme) =>
  Object.entries(themeProperties(theme)).filter(([, value]) => String(value).startsWith('#')),
)

const root = createRoot(document.body.appendChild(document.createElement('main')))
const showTheme = (turn: number) => {
  // `flushSync` has React update the document before it returns. Without it, the query for
  // `.theme` below could run before the element exists.
  flushSync(() => root.render(<Theme data={themes[turn % themes.length]!}>{rows}</Theme>))
}
showTheme(0)
const { style } = document.querySelector<HTMLElement>('.theme')!

const changes = {
  'by theme': showTheme,
  'by hand': (turn: number) => {
    for (const [name, value] of properties[turn % themes.length]!) style.setProperty(name, value)
  },
}

/** Makes one change in each frame, and returns how many frames came late. */
function recolour(change: Change, frames: number): Promise<number> {
  return countLate(frames, (frame) => changes[change](frame + 1))
}

/** Milliseconds for a vivid scheme of a seed that was not seen before. */
function newScheme(): number {
  const start = performance.now()
  // The 50 seeds differ from each other, and the last, 0xffa41997, is still opaque. A second call
  // repeats them, so only the first call in a page meets new seeds.
  for (let step = 0; step < 50; step++) seededColorScheme('light', 0xff102030 + step * 0x30517)
  return (performance.now() - start) / 50
}

export type Change = keyof typeof changes
export type RecolourPage = { recolour: typeof recolour; newScheme: typeof newScheme }
Object.assign(globalThis, { recolour, newScheme })
