/*
 * Checks when a tooltip comes and goes for a mouse and a keyboard, and where it is placed. Before
 * each test, the same controls are shown: a plain button, one fixed in the bottom right corner,
 * and two labels in a narrow box, of which one is cut off. `shown` reads the texts of the tooltips
 * in the page, and is mostly polled, because they turn on and off through timers.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { show } from '../testing/show.tsx'
import { IconButton } from './icon-button.tsx'
import { TooltipLabel } from './tooltip-label.tsx'

/**
 * Returns a list, so that a second tooltip left open would show up as well.
 */
const shown = () => [...document.querySelectorAll('.tooltip')].map(({ textContent }) => textContent)

beforeEach(() => {
  show(
    <>
      <IconButton tooltip="Close" />
      <IconButton tooltip="Save" style={{ position: 'fixed', right: 0, bottom: 0 }} />
      <div style={{ width: 80 }}>
        <TooltipLabel label="A line whose name is far too long" />
        <TooltipLabel label="Paris" />
      </div>
    </>,
  )
})

test('a mouse and the keyboard are told what a button does, until it is pressed', async () => {
  const close = page.getByRole('button', { name: 'Close' })
  await userEvent.hover(close)
  await expect.poll(shown).toEqual(['Close'])
  // The mouse still rests on the button afterwards, but a press also cancels the wait for a move,
  // so the message stays away.
  await userEvent.click(close)
  await expect.poll(shown).toEqual([])
  await userEvent.tab()
  await expect.poll(shown).toEqual(['Save'])
  await userEvent.keyboard('{Escape}')
  await expect.poll(shown).toEqual([])
})

test('a button that comes under a resting mouse is explained once the mouse moves', async () => {
  await userEvent.hover(page.getByRole('button', { name: 'Close' }))
  await expect.poll(shown).toEqual(['Close'])
  const save = page.getByRole('button', { name: 'Save' })
  // Listens before the button is moved, or the event could be missed.
  const entered = new Promise((resolve) =>
    save.element().addEventListener('pointerenter', resolve, { once: true }),
  )
  ;(save.element() as HTMLElement).style.inset = '0 auto auto 0'
  await entered
  await expect.poll(shown).not.toContain('Close')
  // A message leaves 100 ms after the pointer does but comes without delay, so one for Save would
  // be up by now.
  expect(shown()).toEqual([])
  // A point away from the button's middle, so that the mouse really moves.
  await userEvent.hover(save, { position: { x: 5, y: 5 } })
  await expect.poll(shown).toEqual(['Save'])
})

test('disappears when the wheel may move its button', async () => {
  const close = page.getByRole('button', { name: 'Close' })
  await userEvent.hover(close)
  await expect.poll(shown).toEqual(['Close'])
  // It has to bubble, since the tooltip listens on an element around the button.
  close.element().dispatchEvent(new WheelEvent('wheel', { bubbles: true, deltaY: 20 }))
  await expect.poll(shown).toEqual([])
})

test('stays in the window and beside its button', async () => {
  const save = page.getByRole('button', { name: 'Save' })
  await userEvent.hover(save)
  await expect.poll(shown).toEqual(['Save'])
  const bubble = document.querySelector('.tooltip')!.getBoundingClientRect()
  // Below the button there is no room, so the bubble has to go above it.
  expect(bubble.bottom).toBeLessThanOrEqual(save.element().getBoundingClientRect().top)
  expect(bubble.right).toBeLessThanOrEqual(innerWidth - 10)
})

test('stands where its button is going to rest', async () => {
  show(
    <Navigator navigator={new BaseNavigator()}>
      <IconButton tooltip="Back" />
    </Navigator>,
  )
  const back = page.getByRole('button', { name: 'Back' }).element() as HTMLElement
  // Stands for a page that is still sliding in, 200 pixels from its place.
  back.closest<HTMLElement>('.route')!.style.transform = 'translateX(200px)'
  // The tooltip answers only a focus that matches `:focus-visible`.
  back.focus({ focusVisible: true })
  await expect.poll(shown).toEqual(['Back'])
  // At rest the button is near the left edge, where the bubble is held at the margin of 10.
  // Counting the shift would put it much further right.
  expect(document.querySelector('.tooltip')!.getBoundingClientRect().left).toBe(10)
})

test('shows the whole text only where it is cut off', async () => {
  await userEvent.hover(page.getByText(/too long/))
  await expect.poll(shown).toEqual(['A line whose name is far too long'])
  // This label fits its box, so measuring it on entry leaves the tooltip without a message.
  await userEvent.hover(page.getByText('Paris'))
  await expect.poll(shown).toEqual([])
})
