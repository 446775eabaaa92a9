import { Chip } from '../../../kit/controls/chip.tsx'
import type { LineRegion } from '../../lines/region.ts'
import { lineRegionLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './region-filter.css'

interface RegionFilterProps {
  /** With the number of lines in each. */
  regions: ReadonlyMap<LineRegion, number>
  selected: LineRegion | null
  onSelect: (region: LineRegion | null) => void
}

/** Leaves only the lines in one part of the world. */
export function RegionFilter({ regions, selected, onSelect }: RegionFilterProps) {
  const texts = useAppLocalizations()
  const total = [...regions.values()].reduce((sum, count) => sum + count, 0)
  return (
    <div ref={scrollSidewaysByWheel} className="region-filter">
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

/** Most mice have only the one wheel. At the row's end it scrolls the page again. */
function scrollSidewaysByWheel(row: HTMLElement | null) {
  if (!row) return undefined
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
