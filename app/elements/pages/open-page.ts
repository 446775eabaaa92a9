import type { StateContainer } from '../../state/container/container.ts'
import {
  currentNavigationItemsStateProvider,
  currentPageLabelProvider,
  navigationItemsStateProvider,
  type PageLabel,
} from '../../state/view/navigation.ts'
import { rootNavigatorProvider } from './root-navigator.ts'
import { tabNavigatorProvider } from './tab-navigator.ts'

/** Opens one of the main pages: its tab, or a page over all others if it has no tab or another page covers the tabs. */
export function openPage(
  label: PageLabel,
  { read, notifier }: Pick<StateContainer, 'read' | 'notifier'>,
): void {
  const isPage = (item: { label: PageLabel }) => item.label === label
  const root = read(rootNavigatorProvider)
  if (root.top === root.first && read(currentNavigationItemsStateProvider).some(isPage)) {
    // Pages that are open within the tab would cover its first page. A guarded one stays, such as an order that is being placed.
    const { routes } = read(tabNavigatorProvider(label))
    const guarded = routes.findLastIndex(({ guards }) => guards.length > 0)
    for (const route of routes.slice(guarded + 1)) route.close(null)
    notifier(currentPageLabelProvider).set(label)
    return
  }
  const item = read(navigationItemsStateProvider).find(isPage)
  if (item) void root.push(item.builder)
}
