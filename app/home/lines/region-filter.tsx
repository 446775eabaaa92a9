import { useLayoutEffect, useRef } from 'react'
import { Chip } from '../../../kit/controls/chip.tsx'
import type { LineRegion } from '../../lines/region.ts'
import { lineRegionLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './region-filter.css'

interface RegionFilterProps {
  /** The number of lines in each region. */
  regions: ReadonlyMap<LineRegion, number>
  selected: LineRegion | null
  onSelect: (region: LineRegion | null) => void
}

/** The chips that filter the lines by region. */
export function RegionFilter({ regions, selected, onSelect }: RegionFilterProps) {
  const texts = useAppLocalizations()
  const total = [...regions.values()].reduce((sum, count) => sum + count, 0)
  const row = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => scrollSidewaysByWheel(row.current!), [])
  // When a search ends, more regions appear, and could push the selected one out of view.
  useLayoutEffect(() => centreChosen(row.current!), [regions.size])
  return (
    <div ref={row} className="region-filter">
      <Chip selected={selected === null} onClick={() => onSelect(null)}>
        {texts.simpleRegionAll} {total}
      </Chip>
      {Array.from(regions, ([region, count]) => (
        <Chip key={region} selected={region === selected} onClick={() => onSelect(region)}>
          {lineRegionLabel(region, texts)} {count}
        </Chip>
      ))}
    </div>
  )
}

/** Scrolls the row to the selected region. Unlike `scrollIntoView`, this doesn't scroll the page. */
function centreChosen(row: HTMLElement): void {
  const room = row.getBoundingClientRect()
  const chosen = row.querySelector('[aria-pressed="true"]')!.getBoundingClientRect()
  row.scrollLeft += chosen.x + chosen.width / 2 - (room.x + room.width / 2)
}

/** Scrolls the row with a vertical mouse wheel. At the row's end, the wheel scrolls the page again. */
function scrollSidewaysByWheel(row: HTMLElement): () => void {
  const turn = (event: WheelEvent) => {
    const { deltaX, deltaY, ctrlKey } = event
    if (ctrlKey || Math.abs(deltaX) >= Math.abs(deltaY)) return
    const before = row.scrollLeft
    row.scrollLeft += row.matches(':dir(rtl)') ? -deltaY : deltaY
    if (row.scrollLeft !== before) event.preventDefault()
  }
  row.addEventListener('wheel', turn, { passive: false })
  return () => row.removeEventListener('wheel', turn)
}
