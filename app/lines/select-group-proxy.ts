import type { Group } from '../core/groups/group.ts'
import { isComputedSelected } from '../core/groups/group-type.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import type { Access } from '../state/container/scope.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { proxyNameProvider } from './groups.ts'
import { proxiesActionProvider } from './proxies-action.ts'

/**
 * Selects a member of a group. In a group that selects automatically, this pins the member, and selecting it again
 * unpins it.
 */
export function selectGroupProxy(
  { read, notifier }: Pick<Access, 'read' | 'notifier'>,
  { name, type }: Pick<Group, 'name' | 'type'>,
  proxyName: string,
): void {
  const choosesItself = isComputedSelected(type)
  if (!choosesItself && type !== 'Selector') {
    const { notSelectedTip } = currentAppLocalizations.value
    read(dialogsProvider).showBanner(notSelectedTip, { level: 'warning' })
    return
  }
  const isPreferred = choosesItself && read(proxyNameProvider(name)) === proxyName
  notifier(proxiesActionProvider).changeProxyDebounce(name, isPreferred ? '' : proxyName)
}
