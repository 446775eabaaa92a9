/*
 * Builds the end of an app bar out of the page's data. The places that can't be given up, for the
 * search button and the extras, are counted first, and `foldBarActions` then splits the page's
 * actions between the remaining places and the menu. The order is fixed: lead group, other
 * buttons, extras, menu.
 */
import { type ReactNode, use } from 'react'
import { TonalButtonGroup } from '../../../kit/controls/tonal-button-group.tsx'
import { AppBarActionButton } from '../../../kit/shell/bars/app-bar-action-button.tsx'
import { FailureBoundary } from '../../../kit/status/failure-boundary.tsx'
import { BarSlot } from './bar-slot.tsx'
import { foldBarActions, type PageActions, selectionButtons } from './fold-actions.ts'
import { OverflowButton } from './overflow-button.tsx'
import { SearchScope } from './search-scope.ts'

export interface BarActionsProps extends PageActions {
  /** Custom views after the buttons. They never move into the menu. */
  extraActions?: readonly ReactNode[]
}

/** The actions at the end of an app bar. The first two buttons form a group. */
export function BarActions({ extraActions = [], ...page }: BarActionsProps) {
  const search = use(SearchScope)?.button
  // Empty views are dropped here because the length of this list counts as occupied places.
  const extras = [
    ...selectionButtons(page).map((data, index) => <AppBarActionButton key={index} data={data} />),
    ...extraActions.filter(Boolean),
  ]
  // With a search button and no extras, one place is taken: of three actions, one stays a button
  // and two go into the menu.
  const { buttons, menuRows } = foldBarActions(page, extras.length + (search ? 1 : 0))
  const [first, second, ...others] = (search ? [search, ...buttons] : buttons).map(
    (data, index) => <AppBarActionButton key={index} data={data} />,
  )
  // A view that fails to render takes down only its own slot.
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
