/*
 * Checks in a browser how the scaffold, its bars and its content share the room of a page. Most
 * tests put a scaffold in a box 400 pixels high at the top of the window, so that positions in the
 * window are also positions in the page. They then look at computed insets, pixels, focus and
 * scrolling, or act with the finger and the mouse. The last two tests take a title and a
 * disappearing bar on their own, without a scaffold.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { onDrag } from '../gestures/on-drag.ts'
import { dropStrayPresses } from '../gestures/stray-presses.ts'
import { finger } from '../gestures/testing/finger.ts'
import { mouse } from '../gestures/testing/mouse.ts'
import { ListRow } from '../lists/list-row.tsx'
import { pixelsOf } from '../testing/pixels.ts'
import { show } from '../testing/show.tsx'
import { AppBar } from './bars/app-bar.tsx'
import { FloatingFootBar } from './bars/floating-foot-bar.tsx'
import { AnimatedVisibility } from './navigation/animated-visibility.tsx'
import { LumiraScaffold } from './scaffold.tsx'
import { SheetProvider, type SheetType } from './sheet-provider.tsx'

/**
 * Uses the two insets as its padding, so that their computed values can be read in pixels.
 */
const content = (
  <p style={{ paddingTop: 'var(--content-top)', paddingBottom: 'var(--bottom-inset)' }} />
)
const insetsOfContent = () => {
  const { paddingTop, paddingBottom } = getComputedStyle(document.querySelector('p')!)
  // The computed values carry a unit, and `parseFloat` turns '84px' into 84.
  return [paddingTop, paddingBottom].map(Number.parseFloat)
}

// The 90 at the bottom is the inset set around the page. It counts for a tab, while in each kind
// of sheet the content starts from 0.
test.each<[shown: SheetType | 'tab', top: number, bottom: number]>([
  ['tab', 84, 90],
  ['page', 84, 0],
  ['sideSheet', 84, 0],
  ['formSheet', 68, 0],
  ['bottomSheet', 68, 0],
])('the content of a %s keeps clear of the bars over it', (shown, top, bottom) => {
  const pageWith = (footer?: string) => {
    const page = (
      <LumiraScaffold bar={<AppBar title="Lines" />} footer={footer}>
        <FloatingFootBar bar="Allow all">{content}</FloatingFootBar>
      </LumiraScaffold>
    )
    return (
      <div style={{ '--bottom-inset': '90px' }}>
        {shown === 'tab' ? page : <SheetProvider type={shown}>{page}</SheetProvider>}
      </div>
    )
  }
  show(pageWith())
  // The foot bar adds 64 and the footer another 64. For a tab that makes 90 + 64 = 154 here, and
  // 218 with the footer.
  expect(insetsOfContent()).toEqual([top, bottom + 64])
  show(pageWith('Search'))
  expect(insetsOfContent()).toEqual([top, bottom + 128])
})

test.each<SheetType>(['page', 'bottomSheet'])(
  'the title of a %s is read alone, and no row behind it can be pressed',
  async (type) => {
    onTestFinished(dropStrayPresses())
    const onClick = vi.fn()
    show(
      <div style={{ position: 'fixed', inset: '0 0 auto', height: 400 }}>
        <SheetProvider type={type}>
          <LumiraScaffold bar={<AppBar title="Lines" />}>
            <button type="button" style={{ background: 'black' }} onClick={onClick} />
          </LumiraScaffold>
        </SheetProvider>
      </div>,
    )
    const title = document.querySelector('.title')!
    const { x, bottom, height } = title.getBoundingClientRect()
    const pixelAt = await pixelsOf(title)
    const page = getComputedStyle(document.querySelector('.scaffold')!).backgroundColor
    // Takes the channels out of the text of the colour. A precision of -1 accepts a difference of
    // less than 5 in each.
    const colors = page.match(/\d+/g)!.map((color) => expect.closeTo(Number(color), -1))
    // The first and last pixel at the left of the title must have the colour of the page, although
    // the row behind is black.
    expect([pixelAt(0, 0), pixelAt(0, height - 1)]).toEqual([colors, colors])
    // The lower edge of the title still shields the row.
    await mouse.press(x, bottom)
    await mouse.lift()
    expect(onClick).not.toHaveBeenCalled()
    // The same row does react further down, which shows that the first press was held back by the
    // bar and not lost for another reason.
    await mouse.press(x, 200)
    await mouse.lift()
    expect(onClick).toHaveBeenCalledOnce()
  },
)

test('a page scrolls also by its title', async () => {
  show(
    <div style={{ position: 'fixed', inset: '0 0 auto', height: 400 }}>
      <LumiraScaffold bar={<AppBar title="Lines" />}>
        <div className="rows" style={{ overflow: 'auto' }}>
          <p style={{ height: 2000 }} />
        </div>
      </LumiraScaffold>
    </div>,
  )
  const rows = document.querySelector('.rows')!
  // Starts on the title and moves up by 50 pixels, which has to scroll the rows although the touch
  // didn't begin in their free part.
  await finger.draw({ x: 60, y: 60 }, { x: 60, y: 10 })
  await finger.lift()
  await expect.poll(() => rows.scrollTop).toBeGreaterThan(0)
})

test('a page can be dragged by its title', async () => {
  onTestFinished(dropStrayPresses())
  const onStart = vi.fn()
  show(
    <div
      style={{ position: 'fixed', inset: '0 0 auto', height: 400 }}
      ref={(page) => onDrag(page!, { accepts: () => true, onStart, onMove() {}, onEnd() {} })}
    >
      <LumiraScaffold bar={<AppBar title="Lines" />}>{content}</LumiraScaffold>
    </div>,
  )
  // Each pointer makes one drag of 140 pixels sideways, so two starts are expected.
  for (const pointer of [finger, mouse]) {
    await pointer.draw({ x: 60, y: 40 }, { x: 200, y: 40 })
    await pointer.lift()
  }
  expect(onStart).toHaveBeenCalledTimes(2)
})

test('what the keyboard reaches comes out from under the bars', async () => {
  show(
    <div style={{ position: 'fixed', inset: '0 0 auto', height: 400 }}>
      <LumiraScaffold bar={<AppBar title="Lines" />} footer="Search">
        <div style={{ overflow: 'auto' }}>
          {Array.from({ length: 30 }, (_, line) => (
            <ListRow key={line} title="Tokyo" subtitle="Direct" onTap={() => {}} />
          ))}
        </div>
      </LumiraScaffold>
    </div>,
  )
  const lines = document.querySelectorAll('button')
  const edges = () => document.activeElement!.closest('.list-row')!.getBoundingClientRect()
  // Starts in the middle of the 30 rows, so that twelve steps back and twelve forward don't run
  // out of rows.
  lines[15]!.focus()
  for (let step = 0; step < 12; step++) {
    await userEvent.tab({ shift: true })
    // Checked after each step, as a row could be hidden on the way and come clear only later.
    expect(edges().top).toBeGreaterThanOrEqual(72)
  }
  for (let step = 0; step < 12; step++) {
    await userEvent.tab()
    // The footer takes the last 64 of the 400 pixels, so a focused row has to end at 336 or above.
    expect(edges().bottom).toBeLessThanOrEqual(400 - 64)
  }
})

test.each(['ltr', 'rtl'])('a title begins where its bar does, in any script (%s)', (dir) => {
  show(
    <div dir={dir}>
      <AppBar title="Lines" />
      <AppBar title="خطوط" />
    </div>,
  )
  const starts = [...document.querySelectorAll('h1 > span')].map((title) => {
    // A range measures the text itself, whereas the box of the element could be wider than its
    // letters.
    const text = document.createRange()
    text.selectNodeContents(title)
    const { left, right } = text.getBoundingClientRect()
    const bar = title.closest('.app-bar')!.getBoundingClientRect()
    // The distance from the edge where reading starts, which is the right one in a layout from
    // right to left.
    return dir === 'rtl' ? bar.right - right : left - bar.left
  })
  // Both scripts are tried in both directions, so one title always runs against its layout.
  expect(starts.map(Math.round)).toEqual([16, 16])
})

test('a bar that goes can’t be reached at once, and gives its room back as it goes', async () => {
  const home = (visible: boolean) => (
    <div style={{ display: 'flex', flexDirection: 'column', height: 400 }}>
      <button type="button" style={{ flex: 1 }}>
        Page
      </button>
      <AnimatedVisibility visible={visible} motion="bottomNavigation">
        <button type="button" style={{ height: 80 }}>
          Bar
        </button>
      </AnimatedVisibility>
    </div>
  )
  show(home(true))
  const [page, bar] = document.querySelectorAll('button')
  // The bar takes 80 of the 400 pixels.
  expect(page!.offsetHeight).toBe(320)
  show(home(false))
  // Tried straight after the change, while the bar is still on its way out, so the focus must be
  // refused before the motion ends.
  bar!.focus()
  expect(document.activeElement).not.toBe(bar)
  // Less than the full height shows that the room isn't given back in one jump.
  expect(page!.offsetHeight).toBeLessThan(400)
  await expect.poll(() => page!.offsetHeight).toBe(400)
  // With this option an element hidden by `visibility` counts as not visible too, which the plain
  // check would leave out.
  expect(bar!.checkVisibility({ visibilityProperty: true })).toBe(false)
})
