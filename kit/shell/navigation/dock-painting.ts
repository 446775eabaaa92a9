import { followSizes } from '../../common/follow-sizes.ts'
import type { Edges } from '../../common/geometry.ts'
import { stopAll } from '../../common/stop-all.ts'
import { blobContour } from '../../goo/contours.ts'
import { dockLayout, fitLabels, lensRect } from './dock-layout.ts'
import type { DockLens } from './dock-lens.ts'

/**
 * Keeps the layers in the row of a dock in step with its lens and its width, until the function it returns is called.
 * Reports to `onFit` which labels are cut.
 */
export function paintDock(row: HTMLElement, lens: DockLens, onFit: (areCut: boolean[]) => void) {
  const all = (selector: string) => [...row.querySelectorAll<HTMLElement>(selector)]
  const [lenses, outsides, insides] = [all('.lens'), all('.outside'), all('.inside > *')]
  const [highlight, inside] = all('.highlight, .inside') as [HTMLElement, HTMLElement]
  let [width, height] = [0, 0]
  let layout = dockLayout(0, 0)

  /** Returns the box measured from the left, also where text runs from right to left. */
  const mirrored = (box: Edges): Edges =>
    row.matches(':dir(rtl)') ? { ...box, left: width - box.right, right: width - box.left } : box

  const paintLens = () => {
    const [position, lift, jelly] = [lens.position.value, lens.lift.value, lens.jelly.value]
    const box = mirrored(lensRect(layout, height, { position, lift, jelly }))
    row.style.setProperty('--lift', `${lift}`)
    row.toggleAttribute('data-lifted-lens', lift > 0)
    for (const layer of lenses) place(layer, box)
    inside.style.clipPath = `path("${blobContour(box) || 'M0 0'}")`
    // An item is split exactly at the edge of the lens.
    for (const [index, outside] of outsides.entries()) {
      const start = layout.inset + index * layout.step
      const item = mirrored({ left: start, right: start + layout.step, top: 0, bottom: height })
      const hole = { ...box, left: box.left - item.left, right: box.right - item.left }
      const touches = box.right > item.left && box.left < item.right
      outside.style.clipPath = touches ? `path(evenodd, "${plane}${blobContour(hole)}")` : ''
    }
  }
  const paintHighlight = () => {
    const position = lens.highlight.value
    place(highlight, mirrored(lensRect(layout, height, { position, lift: 0, jelly: 0 })))
    highlight.style.opacity = `${lens.highlightShow.value}`
  }
  const fit = () => {
    // Computed styles have fractions of pixels, and leave out the scale of a press.
    const size = getComputedStyle(row)
    width = Number.parseFloat(size.width) || 0
    height = Number.parseFloat(size.height) || 0
    layout = dockLayout(width, outsides.length)
    row.style.setProperty('--inset', `${layout.inset}px`)
    row.style.setProperty('--step', `${layout.step}px`)
    row.style.removeProperty('--label-scale')
    const widths = all('.outside .label').map((label) => label.scrollWidth + 0.5)
    const { scale, areCut } = fitLabels(layout, widths)
    row.style.setProperty('--label-scale', `${scale}`)
    onFit(areCut)
    paintLens()
    paintHighlight()
  }

  fit()
  document.fonts.addEventListener('loadingdone', fit)
  return stopAll(
    () => document.fonts.removeEventListener('loadingdone', fit),
    followSizes([row], fit),
    ...[lens.position, lens.lift, lens.jelly].map((number) => number.follow(paintLens)),
    ...[lens.highlight, lens.highlightShow].map((number) => number.follow(paintHighlight)),
    ...lens.leans.map((lean, index) =>
      lean.follow((share) => {
        for (const item of [outsides[index]!, insides[index]!]) {
          item.style.setProperty('--lean', `${share}`)
        }
      }),
    ),
  )
}

const plane = 'M-999 -99H999V199H-999Z'

function place({ style }: HTMLElement, { left, top, right, bottom }: Edges): void {
  style.translate = `${left}px ${top}px`
  style.width = `${right - left}px`
  style.height = `${bottom - top}px`
}
