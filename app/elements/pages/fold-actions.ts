import type { PopupMenuItem } from '../../../kit/popups/popup-menu-item.ts'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'

/** What can be done on a page. */
export interface PageActions {
  /** Comes before the other actions. */
  primaryAction?: IconButtonData
  actions?: readonly IconButtonData[]
  /** Always in the menu, after the actions that have no room. */
  menuItems?: readonly PopupMenuItem[]
  /** Such as "Save". It is always in sight. */
  confirmation?: IconButtonData
  /** For what is selected on the page. Those from the third on are always in sight, also beside a search. */
  selectionActions?: readonly IconButtonData[]
}

export const selectionButtons = ({ selectionActions = [] }: PageActions) =>
  selectionActions.slice(2)

/** Shares out the three places of a bar, of which some are taken already. What has no room goes into a menu in the last. */
export function foldBarActions(page: PageActions, taken: number) {
  const { primaryAction, actions = [], menuItems = [], confirmation } = page
  const candidates = primaryAction ? [primaryAction, ...actions] : actions
  const room = 3 - taken - (confirmation ? 1 : 0)
  const fits = candidates.length + (menuItems.length > 0 ? 1 : 0) <= room
  const kept = fits ? candidates.length : Math.max(0, room - 1)
  return {
    buttons: [...candidates.slice(0, kept), ...(confirmation ? [confirmation] : [])],
    menuRows: [...candidates.slice(kept).map(menuRowOf), ...menuItems],
  }
}

const menuRowOf = ({
  tooltip = '',
  glyph,
  onPressed,
  isLoading,
}: IconButtonData): PopupMenuItem => ({
  label: tooltip,
  glyph,
  onTap: isLoading ? undefined : onPressed,
})
