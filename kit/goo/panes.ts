import type { Edges, Offset } from '../common/geometry.ts'
import { pressOf } from '../controls/press/elastic-press.ts'
import { afterEachFrame, onEachFrame } from '../motion/frame-loop.ts'
import { pillRadius } from './field.ts'

/** The panes of a goo surface, row by row and from left to right. */
export interface GooPanes {
  readonly blobs: readonly Blob[]
  /** The strength of the bridge between each two consecutive blobs. */
  readonly links: readonly number[]
  /** Where the surface was pressed last. */
  readonly pointer?: Offset
}

interface Blob extends Edges {
  /** How far it is pressed, from 0 to about 1. */
  readonly lift: number
}

/** Calls back with the panes' places now and after each change, until the function it returns is called. */
export function followPanes(drawing: Element, follower: (panes: GooPanes) => void): () => void {
  const surface = drawing.parentElement!
  const watched = new WeakSet<Element>()
  let told = ''
  let pointer: Offset | undefined
  const measure = () => {
    const panes = [...surface.querySelectorAll(paneSelector)]
    for (const pane of panes.filter((pane) => !watched.has(pane))) {
      watched.add(pane)
      sizes.observe(pane)
    }
    const blobs = inRows(blobsOf(panes, drawing.getBoundingClientRect()))
    const now = JSON.stringify([blobs, pointer])
    if (now === told) return
    told = now
    follower({
      blobs,
      pointer,
      links: blobs.slice(1).map((blob, index) => link(blobs[index]!, blob)),
    })
  }

  const point = ({ clientX, clientY, buttons }: PointerEvent) => {
    if (buttons !== 0) pointer = placeIn(drawing.getBoundingClientRect(), clientX, clientY)
  }

  let stopFrames: (() => void) | undefined
  /** Requests frames while CSS transitions run, since these have no event for each frame. */
  const keepFramesComing = () => {
    stopFrames ??= onEachFrame(() => {
      const playing = surface.getAnimations({ subtree: true })
      if (playing.some((animation) => animation instanceof CSSTransition)) return
      stopFrames?.()
      stopFrames = undefined
    })
  }

  const sizes = new ResizeObserver(measure)
  const changes = new MutationObserver(measure)
  sizes.observe(surface)
  changes.observe(surface, { subtree: true, childList: true, attributeFilter: ['style', 'class'] })
  const listening = new AbortController()
  surface.addEventListener('transitionrun', keepFramesComing, listening)
  surface.addEventListener('pointerdown', point, listening)
  surface.addEventListener('pointermove', point, listening)
  const stopMeasuring = afterEachFrame(measure)
  measure()
  return () => {
    sizes.disconnect()
    changes.disconnect()
    listening.abort()
    stopMeasuring()
    stopFrames?.()
  }
}

const paneSelector =
  '.goo-pane, .tonal-button-group, .tonal-button-theme .icon-button:not(.tonal-button-group *, .goo-pane *)'

function blobsOf(panes: readonly Element[], drawing: DOMRect): Blob[] {
  return panes
    .map((pane) => {
      const box = pane.getBoundingClientRect()
      const { x: left, y: top } = placeIn(drawing, box.left, box.top)
      const { x: right, y: bottom } = placeIn(drawing, box.right, box.bottom)
      return { left, top, right, bottom, lift: pressOf(pane) }
    })
    .filter((blob) => pillRadius(blob) > 0)
}

/** The width and height of `.goo` in surface.css, in pixels. */
const drawingSize = 100

/** Rounded, so that a surface that moves as a whole keeps its outline. */
function placeIn({ left, top, width, height }: DOMRect, x: number, y: number): Offset {
  const within = (offset: number, extent: number) =>
    extent > 0 ? Math.round((offset / extent) * drawingSize * 32) / 32 : 0
  return { x: within(x - left, width), y: within(y - top, height) }
}

function inRows(blobs: readonly Blob[]): Blob[] {
  const rows: Blob[][] = []
  for (const blob of blobs.toSorted((a, b) => a.top + a.bottom - b.top - b.bottom)) {
    const row = rows.at(-1)
    if (row && shareRow(row[0]!, blob)) row.push(blob)
    else rows.push([blob])
  }
  return rows.flatMap((row) => row.sort((a, b) => a.left + a.right - b.left - b.right))
}

function shareRow(a: Edges, b: Edges): boolean {
  return (
    Math.abs(a.top + a.bottom - b.top - b.bottom) < Math.min(a.bottom - a.top, b.bottom - b.top)
  )
}

function link(a: Blob, b: Blob): number {
  return shareRow(a, b) ? 8 + 8 * Math.max(a.lift, b.lift) : 0
}
