import type { Offset } from '../../common/geometry.ts'
import { lerp } from '../../motion/lerp.ts'
import { frames } from '../../testing/frames.ts'

type Pointer = Record<'press' | 'moveTo', (x: number, y: number) => Promise<void>>

/** By how many seconds the timestamps of this press are ahead of the clock. */
let rested = 0

/** Drags in a few steps, and rests at the end, so that nothing is flung. The rest is in the timestamps: no test waits. */
export async function drawWith(pointer: Pointer, from: Offset, to: Offset): Promise<void> {
  const steps = 8
  await pointer.press(from.x, from.y)
  for (let step = 1; step <= steps; step++) {
    await pointer.moveTo(lerp(from.x, to.x, step / steps), lerp(from.y, to.y, step / steps))
  }
  rested += 0.15
  await frames(2)
}

/** The timestamp of an event, in seconds. */
export function timestampOf(isPress: boolean): number {
  if (isPress) rested = 0
  return Date.now() / 1000 + rested
}

/** Converts a position in the test's frame to one in the browser's tab. */
export function inTab({ x, y }: Offset): Offset {
  const { left = 0, top = 0 } = window.frameElement?.getBoundingClientRect() ?? {}
  return { x: left + x, y: top + y }
}
