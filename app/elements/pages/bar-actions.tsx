import { type ReactNode, use } from 'react'
import { TonalButtonGroup } from '../../../kit/controls/tonal-button-group.tsx'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { FailureBoundary } from '../../../kit/status/failure-boundary.tsx'
import { BarSlot } from './bar-slot.tsx'
import { foldBarActions, type PageActions, selectionButtons } from './fold-actions.ts'
import { OverflowButton } from './overflow-button.tsx'
import { SearchScope } from './search-scope.ts'

export interface BarActionsProps extends PageActions {
  /** Views of the page's own making, after the buttons. They are never folded. */
  extraActions?: readonly ReactNode[]
}

/** The end of a bar. Its first two buttons share one surface. */
export function BarActions({ extraActions = [], ...page }: BarActionsProps) {
  const search = use(SearchScope)?.button
  const extras = [
    ...selectionButtons(page).map((data, index) => <AppBarActionButton key={index} data={data} />),
    ...extraActions.filter(Boolean),
  ]
  const { buttons, menuRows } = foldBarActions(page, extras.length + (search ? 1 : 0))
  const [first, second, ...others] = (search ? [search, ...buttons] : buttons).map(
    (data, index) => <AppBarActionButton key={index} data={data} />,
  )
  const slot = (view: ReactNode, index: number) => (
    <BarSlot key={index} part="action">
      <FailureBoundary>{view}</FailureBoundary>
    </BarSlot>
  )
  return (
    <>
      {first && (
        <BarSlot part="lead">
          {second ? <TonalButtonGroup size="bar">{[first, second]}</TonalButtonGroup> : first}
        </BarSlot>
      )}
      {others.map(slot)}
      {extras.map(slot)}
      {menuRows.length > 0 && slot(<OverflowButton rows={menuRows} />, 0)}
    </>
  )
}
