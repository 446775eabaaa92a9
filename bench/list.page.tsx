/*
 * Renders a plain or a long list in one scrolling element and measures it for a benchmark, which
 * calls the three functions on globalThis. show draws a list once and leaves it there, and scroll
 * then moves what show has drawn. enter stands apart: it makes its own root in the same element,
 * follows a page transition and unmounts again, so it can be repeated but must not share a page
 * with show.
 */
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { GlyphIcon } from '../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../kit/glyphs/glyphs.ts'
import { ListRow } from '../kit/lists/list-row.tsx'
import { LumiraList } from '../kit/lists/lumira-list.tsx'
import { BaseNavigator } from '../kit/routes/base-navigator.tsx'
import { Navigator } from '../kit/routes/navigator.tsx'
import { ViewScope } from '../kit/shell/view-scope.ts'
import { Theme } from '../kit/theme/theme.tsx'
import { defaultTheme } from '../kit/theme/theme-data.ts'
import { countLate, isLate, nextFrame } from './measuring/frames.ts'

/**
 * scroll relies on this size: it looks for rows at 200 across, and at 10 and 790 down, and takes
 * 800 as the height of the view.
 */
const view = document.body.appendChild(document.createElement('main'))
view.style.cssText = 'height: 800px; width: 400px; overflow: auto'

/** Renders a row. Every third one has a subtitle. */
const rowOf = (index: number) => (
  <ListRow
    leading={<GlyphIcon glyph={Glyphs.search} />}
    title={`Line ${index}`}
    subtitle={index % 3 === 0 ? 'Tokyo' : undefined}
    trailing={`${index % 300} ms`}
    onTap={() => {}}
  />
)

/**
 * Both build the same rows with rowOf, so a difference in the figures comes from the list and not
 * from its content.
 */
const lists = {
  plain: (count: number) => (
    <ul>
      {Array.from({ length: count }, (_, index) => (
        <li key={index}>{rowOf(index)}</li>
      ))}
    </ul>
  ),
  long: (count: number) => <LumiraList itemCount={count} itemBuilder={rowOf} />,
}

/** Milliseconds until the rows in view are laid out. */
function show(list: List, count: number): number {
  const start = performance.now()
  // Without flushSync, render would return before the rows exist and the time would be far too
  // short.
  flushSync(() =>
    createRoot(view).render(<Theme data={defaultTheme()}>{lists[list](count)}</Theme>),
  )
  // Asking for a position forces the browser to do the layout now, within the measured time.
  view.getBoundingClientRect()
  return performance.now() - start
}

/** Scrolls once in each frame. Returns how many frames came late, and in how many a part of the view was empty. */
async function scroll(frames: number, pixels: number) {
  let empty = 0
  const late = await countLate(frames, (frame) => {
    // null means that something other than a row lies at that point. A point without any element
    // gives undefined, which doesn't count as empty.
    const ends = [10, 790].map((y) => document.elementFromPoint(200, y)?.closest('.list-row'))
    // Looks before it scrolls on, so it judges what the previous step had one frame to fill. Frame
    // 0 has no previous step.
    if (frame > 0 && ends.includes(null)) empty++
    // Wraps round at the furthest scroll position. With a scrollHeight of 300,000 that is 299,200,
    // so 290,000 plus 34,567 leads to 25,367.
    view.scrollTop = (view.scrollTop + pixels) % (view.scrollHeight - 800)
  })
  return { late, empty }
}

/**
 * Opens a page with a list. Returns how many frames of its transition came late, and the most rows rendered meanwhile.
 */
async function enter(list: List, count: number) {
  const navigator = new BaseNavigator()
  view.style.position = 'relative'
  const root = createRoot(view)
  flushSync(() =>
    root.render(
      <Theme data={defaultTheme()}>
        <ViewScope value="mobile">
          <Navigator navigator={navigator}>First page</Navigator>
        </ViewScope>
      </Theme>,
    ),
  )
  let [late, frames, rows] = [0, 0, 0]
  // Gives the first page a frame of its own, so that its rendering doesn't fall into the
  // transition.
  await nextFrame()
  // The promise isn't awaited, since the loop below waits for the transition instead.
  void navigator.push(() => (
    <div style={{ height: '100%', overflow: 'auto' }}>{lists[list](count)}</div>
  ))
  const route = navigator.top
  let last: number | undefined
  const unfollow = route.presence.follow(() => {
    // There is no frame time while no animation runs, and such changes of the presence aren't
    // frames of the transition.
    const now = route.presence.run?.frameTime
    if (now === undefined) return
    frames++
    // The first frame is compared with itself, which gives a gap of 0.
    if (isLate(now - (last ?? now))) late++
    last = now
    rows = Math.max(rows, view.querySelectorAll('.list-row').length)
  })
  while (!route.isSettled) await nextFrame()
  unfollow()
  // Frees the element for the root that the next call creates in it.
  root.unmount()
  return { late, frames, rows }
}

export type List = keyof typeof lists
export type ListPage = { show: typeof show; scroll: typeof scroll; enter: typeof enter }
Object.assign(globalThis, { show, scroll, enter })
