/*
 * Checks in a real browser that the drawn outline joins the panes of a goo surface and keeps up
 * with them. The tests lay out two round panes of 44 pixels and probe points of the SVG path, or
 * screen pixels where glass replaces that path. The checks poll, since a change may be measured
 * only in a later frame.
 */
import type { CSSProperties } from 'react'
import { expect, test } from 'vitest'
import { elasticPress } from '../controls/press/elastic-press.ts'
import { LiquidGlassScope } from '../glass/scope.tsx'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { springOf } from '../motion/spring.ts'
import { pixelsOf } from '../testing/pixels.ts'
import { show } from '../testing/show.tsx'
import { GooPane, GooSurface } from './surface.tsx'

const pane = { position: 'absolute', top: 0, width: 44, height: 44 } as const

/**
 * The pane at `left: 0` comes last in the document and so in the returned array, which gives
 * [second, first]. It alone takes presses.
 */
function showPanes(second: CSSProperties, quality?: 'ultra') {
  show(
    <LiquidGlassScope quality={quality}>
      <div style={{ background: '#000', padding: 20 }}>
        <GooSurface color="#fff" glass="pill" style={{ width: 200, height: 70 }}>
          <GooPane style={{ ...pane, ...second }} />
          <GooPane ref={elasticPress} style={{ ...pane, left: 0 }} />
        </GooSurface>
      </div>
    </LiquidGlassScope>,
  )
  return [...document.querySelectorAll<HTMLElement>('.goo-pane')]
}

function covers(x: number, y = 22): boolean {
  return document.querySelector<SVGPathElement>('.goo path')!.isPointInFill(new DOMPoint(x, y))
}

test('neighbours join in a row only, and from farther away under a press', async () => {
  showPanes({ left: 47 })
  await expect.poll(() => covers(45.5)).toBe(true)
  // The sums of top and bottom differ by 46, which is not below the height of 44, so the panes
  // share no row and their link is 0. The second point is midway between the centres, 22.6 from
  // each and just outside both radii of 22.
  showPanes({ left: 39, top: 23 })
  await expect.poll(() => [covers(61, 60), covers(41.5, 33.5)]).toEqual([true, false])

  // The press swells the first pane by 5.5 pixels, which alone would leave too wide a gap.
  const [, first] = showPanes({ left: 56 })
  // The gap of 12 is wider than the link of 8 at rest; a press raises that towards 16.
  await expect.poll(() => [covers(98), covers(52.7)]).toEqual([true, false])
  first!.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, bubbles: true }))
  await expect.poll(() => covers(52.7)).toBe(true)
  dispatchEvent(new PointerEvent('pointerup'))
  await expect.poll(() => covers(52.7)).toBe(false)
})

test('the shape follows a pane that the browser moves', async () => {
  const [second] = showPanes({ left: 60, transition: 'left 0.2s' })
  // The style changes once, while the pane still stands at 60, so only later measurements can find
  // it at 100.
  second!.style.left = '100px'
  await expect.poll(() => [covers(70), covers(143)]).toEqual([false, true])

  const way = new AnimatedNumber()
  followWithStyles(second!, way, (x) => ({ translate: `${x}px` }))
  way.springTo(50, springOf(60_000))
  // The pane's right edge was at 144, so a fraction of the slow move is enough.
  await expect.poll(() => covers(144.2)).toBe(true)
  way.jumpTo(0)
})

test('glass has the same outline', async () => {
  showPanes({ left: 47 }, 'ultra')
  await expect.poll(() => document.querySelector('.glass')).not.toBeNull()
  const lit = async () => {
    const at = await pixelsOf(document.querySelector('.goo-surface')!)
    // Above 100 rules out the black background, below 250 plain white. The points are a pane's
    // centre, the bridge in the gap from 44 to 47, and the notch above it.
    return [at(22, 22), at(45, 22), at(45, 4)].map(([red]) => red > 100 && red < 250)
  }
  await expect.poll(lit).toEqual([true, true, false])
})
