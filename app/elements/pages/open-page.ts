import type { StateContainer } from '../../state/container/container.ts'
import {
  currentNavigationItemsStateProvider,
  currentPageLabelProvider,
  navigationItemsStateProvider,
  type PageLabel,
} from '../../state/navigation.ts'
import { rootNavigatorProvider } from './root-navigator.ts'

/** Leads to one of the main pages: to its tab, or where the present layout has none for it, over all others. */
export function openPage(
  label: PageLabel,
  { read, notifier }: Pick<StateContainer, 'read' | 'notifier'>,
): void {
  const isPage = (item: { label: PageLabel }) => item.label === label
  if (read(currentNavigationItemsStateProvider).some(isPage)) {
    notifier(currentPageLabelProvider).set(label)
    return
  }
  const item = read(navigationItemsStateProvider).find(isPage)
  if (item) void read(rootNavigatorProvider).push(item.builder)
}
