import { type ReactNode, use } from 'react'
import { BarItemPresence } from '../../../kit/shell/bars/bar-item-presence.tsx'
import { SearchScope } from './search-scope.ts'
import '../../../kit/glass/fade.css'

interface BarSlotProps {
  /** "leading" is at the start of the bar, "lead" the first of the actions at its end. */
  part: 'leading' | 'lead' | 'action'
  children: ReactNode
}

/** A button or group in an app bar. It is inert while the open search covers it. */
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
