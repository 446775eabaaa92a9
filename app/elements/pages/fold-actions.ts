import type { PopupMenuItem } from '../../../kit/popups/popup-menu-item.ts'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'

/** The actions of a page, which its app bar shows as buttons and menu. */
export interface PageActions {
  /** The first of the actions. */
  primaryAction?: IconButtonData
  actions?: readonly IconButtonData[]
  /** Always in the menu, after the actions that don't fit into the bar. */
  menuItems?: readonly PopupMenuItem[]
  /** A button such as "Save", which never moves into the menu. */
  confirmation?: IconButtonData
  /** Actions for the selected items. Those from the third on are always visible, even beside an open search. */
  selectionActions?: readonly IconButtonData[]
}

export const selectionButtons = ({ selectionActions = [] }: PageActions) =>
  selectionActions.slice(2)

/** Distributes the actions over a bar with three places, `taken` of them occupied. The rest goes into a menu. */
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
