import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { proxiesStyleSettingProvider } from '../../state/settings.ts'
import { shownPageLabelProvider } from '../../state/view/navigation.ts'

/** A counter that increases when lists must be sorted by delay again. */
export class SortNum extends Notifier<number> {
  protected override build(): number {
    return 0
  }

  add(): void {
    this.state += 1
  }
}

export const sortNumProvider = provide(SortNum)

/** The sort order for the proxies of a group. */
export const effectiveProxiesSortProvider = derive(
  ({ watch }) => watch(proxiesStyleSettingProvider).sortType,
)

/** When this changes, the groups have to be loaded again. */
export const needUpdateGroupsProvider = derive(({ watch }) => ({
  /** Whether a page that lists proxies is shown. */
  isProxies: ['proxies', 'simpleLines'].includes(watch(shownPageLabelProvider)),
  sortNum: watch(sortNumProvider),
  sortType: watch(effectiveProxiesSortProvider),
}))
