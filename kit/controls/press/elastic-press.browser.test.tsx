/*
 * Drives a card of 200 by 40 pixels through its press handle, without pointer events, and reads
 * the inline styles that its springs leave behind.
 */
import { expect, test } from 'vitest'
import { frames } from '../../testing/frames.ts'
import { show } from '../../testing/show.tsx'
import { elasticPressOf, makeElastic } from './elastic-press.ts'

test('something large is drawn along only from beyond its edge, by whoever has its press', async () => {
  show(
    <div
      id="card"
      ref={(card) => makeElastic(card!, { pullBeyondBounds: true, maxPullPixels: 11 })}
      style={{ position: 'fixed', left: 0, top: 0, width: 200, height: 40 }}
    >
      <p />
    </div>,
  )
  const { style } = document.querySelector<HTMLElement>('#card')!
  const handle = elasticPressOf(document.querySelector('p'))!
  handle.press({ clientX: 10, clientY: 10 })
  // Still inside the card, so it only swells, by 16 / 200.
  handle.drag({ clientX: 190, clientY: 30 })
  await expect.poll(() => [style.scale, style.translate]).toEqual(['1.08', '0px'])
  handle.drag({ clientX: 220, clientY: 30 })
  await expect.poll(() => style.translate).toBe('5.5px')
  // It grows, which brings its edge beyond the pointer.
  style.width = '320px'
  // The bounds are measured anew on each drag: 221 is now inside 320, so the pull returns to 0.
  handle.drag({ clientX: 221, clientY: 30 })
  await frames(30)
  expect([style.scale, style.translate]).toEqual(['1.05', '0px'])
  handle.release()
  await expect.poll(() => [style.scale, style.translate]).toEqual(['', ''])
})
