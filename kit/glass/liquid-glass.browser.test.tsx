/*
 * Draws glass in a real browser and measures the pixels that come out. A test puts its content on
 * a stage over a black and white edge with `showOverEdge`, and `lightAt` turns pixels of that
 * stage into whole numbers to compare. Other tests count the `.glass` elements or name their
 * parents. The scope loads its renderer through a dynamic import, so what depends on glass being
 * turned on is polled until it holds. Where a test shows its content twice, the second call
 * changes the quality or a prop of the same tree.
 */
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { IconButton } from '../controls/icon-button.tsx'
import { Switch } from '../controls/switch.tsx'
import { TonalButtonTheme } from '../controls/tonal-button.tsx'
import { TonalButtonGroup } from '../controls/tonal-button-group.tsx'
import { GooPane, GooSurface } from '../goo/surface.tsx'
import { pixelsOf } from '../testing/pixels.ts'
import { show } from '../testing/show.tsx'
import { clear, type LiquidGlassStyle } from './drawing/style.ts'
import { LiquidGlassFade } from './fade.tsx'
import { LiquidGlass } from './liquid-glass.tsx'
import { type GlassDrawing, type LiquidGlassQuality, LiquidGlassScope } from './scope.tsx'
import '../routes/container/container-page.css'
import '../sheets/form-sheet.css'
import '../sheets/snap-sheet.css'

/**
 * Positioned and isolated, as `LiquidGlass` asks of the parent of a pane.
 */
const whole = { position: 'absolute', inset: 0, isolation: 'isolate' } as const

/** Shows the content over a backdrop that is black above the 12th row of pixels, and white from there on. */
function showOverEdge(content: ReactNode, quality?: LiquidGlassQuality, drawing?: GlassDrawing) {
  // The padding starts the stage at 40px, so the edge at 52px is row 12 of the stage, and a place
  // with a negative y lies in the black above it. Without a quality the scope provides no glass.
  show(
    <LiquidGlassScope quality={quality} drawing={drawing}>
      <div style={{ background: 'linear-gradient(#000 52px, #fff 52px)', padding: 40 }}>
        <div id="stage" style={{ position: 'relative', width: 200, height: 100 }}>
          {content}
        </div>
      </div>
    </LiquidGlassScope>,
  )
}

/**
 * `clear` is the base, so a test names just the values that it changes. The outer element is the
 * one to press, since the pane glows for its parent.
 */
function Pane({ children, ...style }: Partial<LiquidGlassStyle> & { children?: ReactNode }) {
  return (
    <div style={whole}>
      <LiquidGlass style={{ ...clear, ...style }} radius={10} glows />
      {children}
    </div>
  )
}

/** The brightness at some places, from 0 for black to 10 for white. */
async function lightAt(...places: (readonly [x: number, y: number])[]): Promise<number[]> {
  const at = await pixelsOf(document.querySelector('#stage')!)
  // The tests lay down greys, so the green channel is enough. Rounding leaves room for small
  // differences in rendering: 153 gives 6, and so does 160.
  return places.map((place) => Math.round(at(...place)[1] / 25.5))
}

const panes = () => document.querySelectorAll('.glass').length

test.each([
  { quality: 'ultra', drawing: 'refraction', light: 10 },
  { quality: 'standard', drawing: 'refraction', light: 10 },
  { quality: 'ultra', drawing: 'frost', light: 0 },
  // By default `frost`, since the tests' browser renders in software.
  { quality: 'ultra', drawing: undefined, light: 0 },
] as const)('the edge of $quality glass by $drawing shows a light of $light', async (glass) => {
  showOverEdge(<Pane refraction={60} tint={0x05000000} />, glass.quality, glass.drawing)
  // The bare page already reads 0, 10, 0, just as frost should, so the pane has to be there before
  // the light is measured. Refraction differs at row 2, where it shows white from below the edge.
  await expect.poll(panes).toBe(1)
  await expect.poll(() => lightAt([100, 2], [100, 50], [100, -3])).toEqual([glass.light, 10, 0])
})

test.each([
  { quality: 'ultra', light: [3, 7] },
  { quality: 'standard', light: [4, 6] },
] as const)('a haze of $quality quality keeps $light of an edge', async ({ quality, light }) => {
  showOverEdge(<Pane haze={0.5} hazeBlur={5} />, quality, 'refraction')
  // The rows lie on either side of the edge at row 12. Without glass they read 0 and 10, so each
  // has to take in light from the other side.
  await expect.poll(() => lightAt([100, 10], [100, 13])).toEqual(light)
})

test('nothing sharp shows through at the edges of a blur', async () => {
  const stripes = {
    ...whole,
    background: 'repeating-linear-gradient(90deg, #000 0 2px, #fff 2px 4px)',
  }
  showOverEdge(
    <div style={stripes}>
      <Pane blur={16} />
    </div>,
    'ultra',
    'refraction',
  )
  // The stripes repeat every 4px, so column 100 is black and column 102 is white: sharp, they
  // differ by 10. Row 98 is close to the lower edge of the pane.
  const contrast = async () => {
    const [dark, light] = await lightAt([100, 98], [102, 98])
    return light! - dark!
  }
  await expect.poll(contrast).toBe(0)
})

test('a pane sees the pane and the veil below it', async () => {
  const veil = <div style={{ ...whole, background: '#000', opacity: 0.5 }} />
  showOverEdge(
    <>
      <Pane tint={0x33000000} />
      {veil}
      <Pane brightness={1.5} />
    </>,
    'ultra',
    'refraction',
  )
  // The tint of 0x33, a fifth of black, leaves 0.8 of the white, the veil halves that to 0.4, and
  // the brightness of 1.5 raises it to 0.6. If the upper pane saw the bare page, it would stay
  // white.
  await expect.poll(() => lightAt([100, 50])).toEqual([6])
})

test('glass goes on seeing its backdrop in fades, and fades with what lies on it', async () => {
  const fade = (opacity: number) => ({ ...whole, '--fade': opacity })
  // The fades multiply to 0.8 × 0.5 = 0.4. The white bar covers columns 20 to 70 and rows 0 to 10,
  // where the backdrop is black.
  const content = (
    <LiquidGlassFade style={fade(0.8)}>
      <LiquidGlassFade style={fade(0.5)}>
        <Pane brightness={0}>
          <div style={{ width: 50, height: 10, marginLeft: 20, background: '#fff' }} />
        </Pane>
      </LiquidGlassFade>
    </LiquidGlassFade>
  )
  // Without glass the backdrop keeps its 10, and the bar alone fades to 4.
  showOverEdge(content)
  await expect.poll(() => lightAt([100, 50], [40, 5])).toEqual([10, 4])
  // Now a black pane lies over the white at 0.4, which leaves 6 of it. The bar still reads 4, so
  // it fades by the same amount as the glass.
  showOverEdge(content, 'ultra', 'refraction')
  await expect.poll(() => lightAt([100, 50], [40, 5])).toEqual([6, 4])
})

test.each(['snap-sheet', 'form-sheet', 'container-frame'])(
  'goo keeps its outline in a %s',
  async (sheet) => {
    const pill = <GooPane style={{ width: 80, height: 40 }} />
    showOverEdge(
      <div className={sheet} style={{ ...whole, width: 'auto', margin: 0, background: '#fff' }}>
        <GooSurface
          color="#fff"
          glass="pill"
          style={{ display: 'flex', gap: 20, margin: '30px 10px' }}
        >
          {pill}
          {pill}
        </GooSurface>
        <style>
          {'.container-frame { border-radius: 20px }'}
          {'.glass-body { backdrop-filter: brightness(0) !important; background: none !important }'}
        </style>
      </div>,
      'standard',
    )
    // The forced filter blackens whatever the glass covers. The pills span columns 10 to 90 and
    // 110 to 190, so column 100 stays white only while the glass keeps to their outline.
    await expect.poll(() => lightAt([50, 50], [100, 50])).toEqual([0, 10])
  },
)

test('a pane glows where it is pressed, until it is let go', async () => {
  showOverEdge(<Pane tint={0xff000000} />, 'ultra')
  await expect.poll(panes).toBe(1)
  const control = document.querySelector('.glass')!.parentElement!
  const { left, top } = control.getBoundingClientRect()
  const place = { clientX: left + 20, clientY: top + 50 }
  // Such an event doesn't bubble unless told to, so it goes straight to the parent of the pane.
  // The release below goes to the window instead.
  control.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, ...place }))
  await expect.poll(() => lightAt([20, 50], [180, 50])).toEqual([3, 0])
  dispatchEvent(new PointerEvent('pointerup'))
  await expect.poll(() => lightAt([20, 50])).toEqual([0])
})

test('the buttons of a bar have panes, unless they share a surface; turned off, all are gone', async () => {
  const buttons = (
    <>
      <TonalButtonTheme size="bar">
        <IconButton id="alone" />
        <TonalButtonGroup size="bar">
          <IconButton id="grouped" />
        </TonalButtonGroup>
        <GooSurface color="#fff">
          <IconButton id="melted" />
        </GooSurface>
      </TonalButtonTheme>
      <TonalButtonTheme size="section">
        <IconButton id="quiet" />
      </TonalButtonTheme>
    </>
  )
  const glazed = () =>
    [...document.querySelectorAll(':has(> .glass)')].map(({ id, className }) => id || className)
  showOverEdge(buttons, 'standard')
  // The group has one pane for its buttons and is named by its class. The button in the plain
  // `GooSurface` and the one of size `section` get none.
  await expect.poll(glazed).toEqual(['alone', 'tonal-button-group'])
  showOverEdge(buttons)
  // Not polled: without a quality the context is null in the very same render, with nothing to
  // load.
  expect(glazed()).toEqual([])
})

test('the thumb of a switch is a lens while it crosses', async () => {
  const showSwitch = (value: boolean) =>
    showOverEdge(
      <>
        <Pane />
        <Switch value={value} onChange={() => {}} />
      </>,
      'ultra',
    )
  showSwitch(false)
  // The standing pane shows that the renderer has been loaded. A switch that is flipped before
  // that would cross without glass.
  await expect.poll(panes).toBe(1)
  let most = 0
  new MutationObserver(() => {
    most = Math.max(most, panes())
  }).observe(document.querySelector('#stage')!, { childList: true })
  showSwitch(true)
  await expect.poll(() => [most, panes()]).toEqual([2, 1])
})
