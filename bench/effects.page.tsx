/*
 * Draws scenes of glass and goo in a browser page, moves them, and reports late frames or React's
 * commits to a benchmark that calls it through globalThis. Each scene goes through show, which
 * replaces the content of one shared React root, waits 20 frames, and throws if glass was asked
 * for but is absent. The movement then runs in forFrames, which counts the late gaps. showGoo has
 * to come before moveGoo, which finds its shape by the id "moved". morphMenu also needs a counter
 * of commits on globalThis, set up before React loads.
 */
import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { MenusPage } from '../kit/gallery/pieces/menus.tsx'
import { texts } from '../kit/gallery/texts.ts'
import { LiquidGlassScope } from '../kit/glass/scope.tsx'
import { GlyphIcon } from '../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../kit/glyphs/glyphs.ts'
import { gooPairOutline } from '../kit/goo/pair-outline.ts'
import { GooPane, GooSurface } from '../kit/goo/surface.tsx'
import { ListRow } from '../kit/lists/list-row.tsx'
import { onEachFrame } from '../kit/motion/frame-loop.ts'
import { BaseNavigator } from '../kit/routes/base-navigator.tsx'
import { Navigator } from '../kit/routes/navigator.tsx'
import { NavigationDock } from '../kit/shell/navigation/navigation-dock.tsx'
import { UiLocalizationsScope } from '../kit/shell/ui-localizations.ts'
import { Theme } from '../kit/theme/theme.tsx'
import { defaultTheme } from '../kit/theme/theme-data.ts'
import { isLate } from './measuring/frames.ts'

document.body.style.margin = '0'
const root = createRoot(document.body.appendChild(document.createElement('main')))

/**
 * The props of LiquidGlassScope for each name. "opaque" passes none and so leaves the scope at its
 * defaults. The keys also make up the type Dock, so a new entry can be measured at once by its
 * name.
 */
const glasses = {
  opaque: {},
  'plain blur': { quality: 'standard', drawing: 'frost' },
  frost: { quality: 'ultra', drawing: 'frost' },
  standard: { quality: 'standard', drawing: 'refraction' },
  ultra: { quality: 'ultra', drawing: 'refraction' },
} as const

async function show(glass: Dock, content: ReactNode): Promise<void> {
  // The key makes React build a new tree when the glass differs from the last one, so nothing of
  // the previous scene, such as a scroll position or a style set by hand, is carried over. Showing
  // the same glass twice in a row keeps the tree.
  const page = (
    <Theme key={glass} data={defaultTheme()}>
      <LiquidGlassScope {...glasses[glass]}>{content}</LiquidGlassScope>
    </Theme>
  )
  // Commits before returning, so that callers can query the elements of the scene after show.
  flushSync(() => root.render(page))
  // Lets the work of the first frames pass before anything is counted. The late frames among these
  // 20 are dropped.
  await forFrames(20, () => {})
  // Without this check, glass that failed to appear would be measured as a very fast one.
  if (glass !== 'opaque' && !document.querySelector('.glass')) throw new Error('There is no glass')
}

const icon = <GlyphIcon glyph={Glyphs.search} />
const destinations = ['Connect', 'Lines', 'Store', 'Me'].map((label) => ({
  label,
  glyph: Glyphs.search,
}))
const rows = Array.from({ length: 80 }, (_, index) => (
  <ListRow key={index} leading={icon} title={`Line ${index}`} trailing={`${index} ms`} />
))

/** Scrolls a list below a dock, and returns how many frames came late. */
async function scrollBelow(dock: Dock, frames: number): Promise<number> {
  await show(
    dock,
    <>
      <div id="list" style={{ height: '100vh', overflow: 'auto', background: 'var(--level)' }}>
        {rows}
      </div>
      <div style={{ position: 'fixed', inset: 'auto 0 0' }}>
        <NavigationDock
          destinations={destinations}
          selectedIndex={0}
          onDestinationSelected={() => {}}
        />
      </div>
    </>,
  )
  // The scope has no setting for this case, so the filter of the drawn glass is replaced by hand.
  // That has to follow show, which creates the element.
  if (dock === 'plain blur') {
    document.querySelector<HTMLElement>('.glass-body')!.style.backdropFilter = 'blur(15.6px)'
  }
  const list = document.querySelector('#list')!
  // Frame 0 scrolls to 0 and frame 119 to 2380, so each step but the first moves the list by 20
  // pixels.
  return forFrames(frames, (frame) => list.scrollTo(0, 20 * frame))
}

async function showGoo(goo: Goo): Promise<void> {
  const pills = (
    <GooSurface
      color="#fff"
      floating
      glass="pill"
      style={{ display: 'flex', height: 44, margin: 16 }}
    >
      <GooPane style={{ width: 44 }} />
      <GooPane id="moved" style={{ flex: 1 }} />
      <GooPane style={{ width: 44 }} />
    </GooSurface>
  )
  // The path starts without an outline. moveGoo fills in its "d" from the first frame on.
  const menu = (
    <svg width={390} height={400} aria-hidden>
      <path id="moved" />
    </svg>
  )
  // Only the glass pills get a scope with glass. The plain pills are the same elements under the
  // opaque one, so the two figures differ by the glass alone.
  await show(goo === 'glass pills' ? 'ultra' : 'opaque', goo === 'menu' ? menu : pills)
}

/** Moves a shape, which always stays near enough to melt into the next one. */
async function moveGoo(frames: number): Promise<void> {
  const moved = document.querySelector('#moved')!
  await forFrames(frames, (frame) => {
    // Goes from -1 to 1 and back in about 63 frames, so 120 frames hold almost two swings.
    const swing = Math.sin(frame / 10)
    if (moved instanceof HTMLElement) {
      // The margin runs from -4 to 4 pixels. It changes the layout, so the surface has to deal
      // with a pane whose size is new in almost every frame.
      moved.style.marginInline = `${4 * swing}px`
    } else {
      // The card's top moves between 25 and 75 while the drop ends at 54, so they overlap at one
      // end of the swing and are at most 21 apart at the other.
      const card = { left: 20, top: 50 + 25 * swing, right: 270, bottom: 300 }
      const drop = { left: 220, top: 10, right: 264, bottom: 54 }
      moved.setAttribute('d', gooPairOutline(card, drop, false, 24, 28))
    }
  })
}

/** How often React has rendered. `countCommits` counts this in place of React's developer tools. */
const commits = () => (globalThis as unknown as { commits: number }).commits

/** Opens a menu and closes it again. */
async function morphMenu(glass: Dock) {
  const navigator = new BaseNavigator()
  await show(
    glass,
    <UiLocalizationsScope value={texts}>
      <Navigator navigator={navigator}>
        <MenusPage />
      </Navigator>
    </UiLocalizationsScope>,
  )
  let late = 0
  let changes = 0
  // The scene has just been rendered, so a count of 0 means that the hook isn't connected, and the
  // results below would be zeros that look like success.
  if (commits() === 0) throw new Error('React tells of no commits')
  for (const act of [
    () => document.querySelector<HTMLElement>('[aria-label=More]')!.click(),
    () => navigator.top.close(null),
  ]) {
    // Starts anew for each act, so commits between opening and closing aren't counted.
    let before: number | undefined
    late += await forFrames(36, (frame) => {
      if (frame === 0) act()
      // React has to render the start and the end of the menu's animation, so only commits in between count.
      const presence = navigator.routes[1]?.presence.value ?? 0
      // Undefined while the menu is fully closed or fully open, which also breaks the chain of
      // comparisons at both ends.
      const now = presence > 0 && presence < 1 ? commits() : undefined
      // The first frame in between adds nothing, as there is no earlier count. With totals of 10,
      // 10 and 12 in three such frames after frame 2, this adds 0, 0 and 2.
      if (frame > 2 && now !== undefined) changes += now - (before ?? now)
      before = now
    })
  }
  return { late, commits: changes }
}

/** Takes one step in each frame, and returns how many frames came late. */
function forFrames(frames: number, step: (frame: number) => void): Promise<number> {
  let frame = 0
  let late = 0
  // The first gap is then minus infinity, which is never late.
  let last = Infinity
  return new Promise((resolve) => {
    const stop = onEachFrame((time) => {
      if (isLate(time - last)) late++
      last = time
      // The callback runs once more than there are steps, so the gap after the last step is judged
      // as well: 36 steps give 36 gaps.
      if (frame < frames) return step(frame++)
      stop()
      resolve(late)
    })
  })
}

export type Dock = keyof typeof glasses
export type Goo = 'pills' | 'glass pills' | 'menu'
const effectsPage = { scrollBelow, showGoo, moveGoo, morphMenu }
export type EffectsPage = typeof effectsPage
// The names of a module aren't global, so the benchmark could not reach these functions otherwise.
Object.assign(globalThis, effectsPage)
