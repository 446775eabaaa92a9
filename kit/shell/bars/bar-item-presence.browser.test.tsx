/*
 * Pushes a page over another in a real browser and records the look of the bar items in each
 * frame. The recorded frames must show the item at one place and fully opaque throughout, while
 * the number of pictures tells whether its glyph was swapped. Going back must then restore the
 * first item.
 */
import { expect, test } from 'vitest'
import type { Glyph } from '../../glyphs/glyph.ts'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { BaseNavigator } from '../../routes/base-navigator.tsx'
import { Navigator } from '../../routes/navigator.tsx'
import { untilHistoryRests } from '../../routes/testing/history.ts'
import { show } from '../../testing/show.tsx'
import { ViewScope } from '../view-scope.ts'
import { AppBar } from './app-bar.tsx'
import { AppBarActionButton } from './app-bar-action-button.tsx'
import { BarItemPresence } from './bar-item-presence.tsx'

function item(name: string, glyph: Glyph) {
  return (
    <BarItemPresence kind="item" className={name}>
      <AppBarActionButton data={{ glyph, tooltip: name, onPressed() {} }} />
    </BarItemPresence>
  )
}

/**
 * Reads the body and not its slot, since the body is what gets lifted and faded. Two svg elements
 * mean that a swap is under way, with the old picture beside the new one.
 */
function lookOf(name: string) {
  const body = document.querySelector(`.${name} > .bar-item-body`)!
  const { x, width } = body.getBoundingClientRect()
  return {
    centre: Math.round(x + width / 2),
    opacity: Number(getComputedStyle(body).opacity),
    glyphs: body.querySelectorAll('svg').length,
  }
}

test.each([
  ['another glyph is swapped', Glyphs.check, 2],
  ['the same glyph just stays', Glyphs.more, 1],
])('items stay in place while a page slides, and %s', async (_, glyph, mostGlyphs) => {
  const navigator = new BaseNavigator()
  show(
    <ViewScope value="mobile">
      <Navigator navigator={navigator}>
        <AppBar title="First" actions={item('former', Glyphs.more)} />
      </Navigator>
    </ViewScope>,
  )
  await untilHistoryRests()
  const { centre } = lookOf('former')
  // The promise is not awaited, because it settles only when the page is closed.
  void navigator.push(() => (
    <AppBar title="Next" leading={item('back', Glyphs.backArrow)} actions={item('next', glyph)} />
  ))
  await expect.poll(() => document.querySelector('.next')).not.toBe(null)
  const button = document.querySelector<HTMLElement>('.next button')!
  button.focus()

  const frames: Record<'former' | 'next' | 'back', ReturnType<typeof lookOf>>[] = []
  // A pulse can outlast the route's movement, so the loop also waits until no body is a popover
  // any more.
  while (!navigator.top.isSettled || document.querySelector('[popover].bar-item-body')) {
    // The timeout runs after the frame's callbacks and their microtasks, so that the look is read
    // once items are arranged.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    // Before the page begins to move, the new item has not yet taken over from the former one.
    if (navigator.top.presence.value === 0) continue
    frames.push({ former: lookOf('former'), next: lookOf('next'), back: lookOf('back') })
  }
  for (const { former, next, back } of frames) {
    expect([next.centre, next.opacity, former.opacity]).toEqual([centre, 1, 0])
    expect(back.centre).toBe(lookOf('back').centre)
  }
  expect(Math.max(...frames.map(({ next }) => next.glyphs))).toBe(mostGlyphs)
  expect([lookOf('back').opacity, lookOf('next').glyphs]).toEqual([1, 1])
  // Lifting the body to the top layer and putting it back must not cost the button its focus.
  expect(document.activeElement).toBe(button)

  await navigator.goBack()
  await expect.poll(() => lookOf('former')).toEqual({ centre, opacity: 1, glyphs: 1 })
})
