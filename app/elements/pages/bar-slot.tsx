import { type ReactNode, use } from 'react'
import { BarItemPresence } from '../../../kit/shell/bars/bar-item-presence.tsx'
import { SearchScope } from './search-scope.ts'
import '../../../kit/glass/fade.css'

interface BarSlotProps {
  /** The lead is the first of the actions. */
  part: 'leading' | 'lead' | 'action'
  children: ReactNode
}

/** The place of one button or group in a bar, which gives way to the search. */
export function BarSlot({ part, children }: BarSlotProps) {
  const covers = use(SearchScope)?.covers
  const isCovered = covers === 'all' || (covers === 'actions' && part !== 'leading')
  return (
    <BarItemPresence kind="item">
      <div className="bar-slot glass-fade" data-part={part} inert={isCovered}>
        {children}
      </div>
    </BarItemPresence>
  )
}
