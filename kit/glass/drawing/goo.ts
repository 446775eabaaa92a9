import { gooOutline } from '../../goo/outline.ts'
import type { GooPanes } from '../../goo/panes.ts'
import type { LiquidGlassPane } from './pane.ts'
import { pressGlow } from './press-glow.ts'

/** Fits a pane's box around the blobs of a goo surface, cuts it to their outline and lights the one that is pressed. */
export function paintGoo(pane: LiquidGlassPane, box: HTMLElement, panes: GooPanes): void {
  const { blobs, links, pointer } = panes
  box.hidden = blobs.length === 0
  if (box.hidden) return
  // On whole pixels, where the browser would put the box anyway.
  const left = Math.floor(Math.min(...blobs.map((blob) => blob.left)))
  const top = Math.floor(Math.min(...blobs.map((blob) => blob.top)))
  const width = Math.ceil(Math.max(...blobs.map((blob) => blob.right))) - left
  const height = Math.ceil(Math.max(...blobs.map((blob) => blob.bottom))) - top
  Object.assign(box.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
  })

  const within = blobs.map((blob) => ({
    left: blob.left - left,
    top: blob.top - top,
    right: blob.right - left,
    bottom: blob.bottom - top,
  }))
  const pressed = blobs.reduce((most, blob) => (blob.lift > most.lift ? blob : most))
  const middle = { x: (pressed.left + pressed.right) / 2, y: (pressed.top + pressed.bottom) / 2 }
  const isOnPressed =
    pointer &&
    pointer.x >= pressed.left &&
    pointer.x <= pressed.right &&
    pointer.y >= pressed.top &&
    pointer.y <= pressed.bottom
  const { x, y } = isOnPressed ? pointer : middle
  pane.paint({
    goo: { path: gooOutline(within, links), blobs: within, links },
    glow: pressGlow(x - left, y - top, pressed.bottom - pressed.top, pressed.lift),
  })
}
