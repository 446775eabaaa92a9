import { memo, type ReactNode, useEffect, useState } from 'react'
import { Glyphs } from '../glyphs/glyphs.ts'
import { useArrivalHold } from '../routes/use-arrival-hold.ts'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import { NullStatus } from './null-status.tsx'
import '../shell/page-area.css'
import './null-status-switcher.css'

interface NullStatusSwitcherProps {
  /** Only the first loading counts: during later ones, the content stays. */
  isLoading: boolean
  isEmpty: boolean
  /** Whether a search is active, so that an empty list means that nothing was found. */
  isSearching?: boolean
  loading?: ReactNode
  empty?: ReactNode
  /** Hides a short loading, for which the page's opening transition waits. */
  holdArrival?: boolean
  children: ReactNode
}

type Slot = 'loading' | 'noResults' | 'empty' | 'content'

/** Shows some content or, in its place, that it is loading or that there is none, and fades from one to the other. */
export function NullStatusSwitcher(props: NullStatusSwitcherProps) {
  const { isLoading, isEmpty, isSearching = false, holdArrival = false } = props
  const { loading, empty, children } = props
  const { noSearchResults } = useUiLocalizations()
  const [hasLoaded, setHasLoaded] = useState(!isLoading)
  if (!isLoading && !hasLoaded) setHasLoaded(true)
  const showsLoading = useShowsLoading(holdArrival)
  useArrivalHold(holdArrival && !hasLoaded)

  const views: Record<Slot, ReactNode> = {
    loading,
    noResults: <NullStatus illustration={notFound} title={noSearchResults} />,
    empty,
    content: children,
  }
  const whileLoading = showsLoading && loading ? 'loading' : undefined
  const whenLoaded = isEmpty ? (isSearching ? 'noResults' : 'empty') : 'content'
  const slot: Slot | undefined = hasLoaded ? whenLoaded : whileLoading
  return (
    <div className="null-status-switcher" aria-busy={!hasLoaded}>
      {useFading(slot).map((name) => (
        <div key={name} className="page-area" inert={name !== slot}>
          <Kept isKept={name !== slot}>{views[name]}</Kept>
        </div>
      ))}
    </div>
  )
}

const notFound = { glyph: Glyphs.search }

/** With `holdArrival`, the loading view is shown only after 400 ms. */
function useShowsLoading(holdArrival: boolean): boolean {
  const [shows, setShows] = useState(!holdArrival)
  useEffect(() => {
    const timer = setTimeout(setShows, 400, true)
    return () => clearTimeout(timer)
  }, [])
  return shows
}

/** The current view, and former ones that fade out. Their order is stable, or they would lose their scroll position. */
function useFading(current: Slot | undefined): readonly Slot[] {
  const [slots, setSlots] = useState<readonly Slot[]>([])
  if (current && !slots.includes(current)) setSlots([...slots, current])
  useEffect(() => {
    if (!current || slots.length < 2) return
    const timer = setTimeout(setSlots, 150, [current])
    return () => clearTimeout(timer)
  }, [slots, current])
  return slots
}

/** Isn't rendered again while it fades out, so that it keeps its last content. */
const Kept = memo(
  ({ children }: { isKept: boolean; children: ReactNode }) => children,
  (_, { isKept }) => isKept,
)
