/*
 * Sends mouse input to the page through the DevTools protocol. The button state and the position
 * are module variables shared by all calls, because a press or release takes its position from the
 * latest move.
 */
import { cdp } from 'vitest/browser'
import type { Offset } from '../../common/geometry.ts'
import { drawWith, inTab, timestampOf } from './hand.ts'

let isDown = false
let place: Offset = { x: 0, y: 0 }

/** Sends real mouse events, like `finger`. */
export const mouse = {
  async press(x: number, y: number): Promise<void> {
    await mouse.moveTo(x, y)
    isDown = true
    await send('mousePressed')
  },
  async moveTo(x: number, y: number): Promise<void> {
    place = { x, y }
    await send('mouseMoved')
  },
  async lift(): Promise<void> {
    // Cleared before sending, so that the release reports no held `buttons`, while `button` still
    // names the left one.
    isDown = false
    await send('mouseReleased')
  },
  draw: (from: Offset, to: Offset): Promise<void> => drawWith(mouse, from, to),
}

async function send(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased'): Promise<void> {
  await cdp().send('Input.dispatchMouseEvent', {
    type,
    ...inTab(place),
    timestamp: timestampOf(type === 'mousePressed'),
    button: isDown || type === 'mouseReleased' ? 'left' : 'none',
    buttons: Number(isDown),
    clickCount: Number(type !== 'mouseMoved'),
  })
}
