import type { ColorScheme } from '../color/color-scheme.ts'
import type { LiquidGlassPane } from '../glass/drawing/pane.ts'
import type { useLiquidGlass } from '../glass/scope.tsx'
import { gooPairDepth, gooPairOutline } from '../goo/pair-outline.ts'
import { lerp } from '../motion/lerp.ts'
import { type Blob, edgesOf, relativeTo } from './blob.ts'
import { fullReach, type MorphFrame } from './morph-frames.ts'

export interface MorphGlass {
  readonly glass: NonNullable<ReturnType<typeof useLiquidGlass>>
  readonly scheme: ColorScheme
  readonly pane: LiquidGlassPane
}

/**
 * Draws the glass of a frame of the morph, which turns from a button's into a menu's. `lettingGo` is given while the
 * popup closes, when the glass clears again.
 */
export function paintMorphGlass(
  box: HTMLElement,
  { glass, scheme, pane }: MorphGlass,
  { card, drop, radius, reach, growth }: MorphFrame,
  lettingGo?: number,
): void {
  const { styles, quality } = glass
  const depth = drop ? gooPairDepth(edgesOf(card), edgesOf(drop), radius, fullReach) : 8
  const isMerged = depth >= 0 && lettingGo === undefined
  // The neck between the card and the drop bulges out by a quarter of `reach` at most.
  const region = isMerged || !drop ? edgesOf(card) : around([card, drop], reach / 4)
  Object.assign(box.style, {
    translate: `${region.left}px ${region.top}px`,
    width: `${region.right - region.left}px`,
    height: `${region.bottom - region.top}px`,
  })

  const [from, to] = [styles.regular(scheme), styles.menu(scheme)]
  const style = { ...styles.lerp(from, to, growth), blur: lerp(to.blur, from.blur, lettingGo ?? 0) }
  if (isMerged || !drop) {
    const rim = styles.scaleRim(styles.menuRim(scheme), growth * Math.min(1, depth / 8))
    return pane.paint({ style, radius, rim, goo: null })
  }
  const within = (blob: Blob) => edgesOf(relativeTo(blob, region))
  const path = gooPairOutline(within(card), within(drop), quality === 'standard', radius, reach)
  const goo = { path, blobs: [within(card), within(drop)], links: [reach], radius }
  pane.paint({ style, goo, rim: null })
}

function around(blobs: readonly Blob[], margin: number) {
  const edges = blobs.map(edgesOf)
  return {
    left: Math.floor(Math.min(...edges.map(({ left }) => left)) - margin),
    top: Math.floor(Math.min(...edges.map(({ top }) => top)) - margin),
    right: Math.ceil(Math.max(...edges.map(({ right }) => right)) + margin),
    bottom: Math.ceil(Math.max(...edges.map(({ bottom }) => bottom)) + margin),
  }
}
