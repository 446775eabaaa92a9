import { Fragment, type ReactNode } from 'react'
import { TonalButtonGroup } from '../../../kit/controls/tonal-button-group.tsx'
import { AppBarActionButton } from '../../../kit/shell/app-bar-action-button.tsx'
import type { IconButtonData } from '../../../kit/shell/icon-button-data.ts'

/** What can be done on a page. */
export interface PageActions {
  /** Comes before the other actions. */
  primaryAction?: IconButtonData
  actions?: readonly IconButtonData[]
  /** Views of the page's own making, after the buttons. */
  extraActions?: readonly ReactNode[]
  /** Such as "Save". It is always in sight. */
  confirmation?: IconButtonData
}

/** The end of a bar. Its first two buttons share one surface. */
export function BarActions({
  primaryAction,
  actions = [],
  extraActions = [],
  confirmation,
}: PageActions) {
  const buttons = [primaryAction, ...actions, confirmation]
    .filter((data) => data !== undefined)
    .map((data, index) => <AppBarActionButton key={index} data={data} />)
  return (
    <>
      {buttons.length > 1 ? (
        <TonalButtonGroup size="bar">{buttons.slice(0, 2)}</TonalButtonGroup>
      ) : (
        buttons
      )}
      {buttons.slice(2)}
      {extraActions.map((view, index) => (
        <Fragment key={index}>{view}</Fragment>
      ))}
    </>
  )
}
