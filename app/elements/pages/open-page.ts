import type { StateContainer } from '../../state/container/container.ts'
import {
  currentNavigationItemsStateProvider,
  currentPageLabelProvider,
  navigationItemsStateProvider,
  type PageLabel,
} from '../../state/view/navigation.ts'
import { rootNavigatorProvider } from './root-navigator.ts'
import { tabNavigatorProvider } from './tab-navigator.ts'

/** Leads to one of the main pages: to its tab, or over all others where it has none that could be seen. */
export function openPage(
  label: PageLabel,
  { read, notifier }: Pick<StateContainer, 'read' | 'notifier'>,
): void {
  const isPage = (item: { label: PageLabel }) => item.label === label
  const root = read(rootNavigatorProvider)
  if (root.top === root.first && read(currentNavigationItemsStateProvider).some(isPage)) {
    // What is open within the tab would hide it.
    for (const route of read(tabNavigatorProvider(label)).routes) route.close(null)
    notifier(currentPageLabelProvider).set(label)
    return
  }
  const item = read(navigationItemsStateProvider).find(isPage)
  if (item) void root.push(item.builder)
}
