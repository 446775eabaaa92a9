/*
 * Holds the selection while it is being edited, apart from the saved settings, which change only
 * in `save`. Rows, menu and visit write here, and derived providers compare the result with what
 * is stored. Each mode has its own list: `select`, `toggle` and `selectAll` touch that of the
 * current mode, `keepOut` both.
 */
import { addOrRemove } from '../../common/collections.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { type Package, whereVisible } from '../../core/package.ts'
import { type AccessControlProps, currentList } from '../../settings/vpn-props.ts'
import { Held } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { vpnSettingProvider } from '../../state/settings.ts'

/** The unsaved selection of the apps that go through the VPN. */
export class AccessControlState extends Held<AccessControlProps> {
  protected override build(): AccessControlProps {
    return this.read(vpnSettingProvider).accessControlProps
  }

  /**
   * Takes the saved settings afresh, so edits to the mode and the filters are dropped as well.
   */
  discard(): void {
    this.state = this.build()
  }

  override change(fields: Partial<AccessControlProps>): void {
    super.change(fields)
  }

  /** Replaces the selection of the current mode. */
  select(names: Iterable<string>): void {
    // The set drops duplicates and keeps the first of each, so callers may pass names that are
    // already selected.
    this.state = withList(this.state, [...new Set(names)])
  }

  toggle(name: string): void {
    this.select(addOrRemove(new Set(currentList(this.state)), name))
  }

  selectAll(names: readonly string[], isSelected: boolean): void {
    const [list, given] = [currentList(this.state), new Set(names)]
    // Deselecting removes only the given names, so a selected app outside the current rows stays
    // in the list.
    this.select(isSelected ? [...list, ...names] : list.filter((name) => !given.has(name)))
  }

  /** Among the visible apps, excludes exactly these from the VPN, in both modes. */
  keepOut(names: readonly string[], packages: readonly Package[]): void {
    const visible = new Set(whereVisible(packages, this.state).map((one) => one.packageName))
    const given = new Set(names)
    // Names that aren't visible keep their entry. With a and b visible, h hidden and a given, a
    // reject list of b, h becomes h, a, and an empty accept list becomes b.
    const refill = (list: readonly string[], isOut: boolean) => [
      ...list.filter((name) => !visible.has(name)),
      ...[...visible].filter((name) => given.has(name) === isOut),
    ]
    const { acceptList, rejectList } = this.state
    this.change({ acceptList: refill(acceptList, false), rejectList: refill(rejectList, true) })
  }

  save(): void {
    // Sorts the list of the current mode only and leaves the other as it is.
    const accessControlProps = withSortedList(this.state)
    this.notifier(vpnSettingProvider).update((vpn) => ({ ...vpn, accessControlProps }))
  }
}

export const accessControlStateProvider = provide(AccessControlState, { keepAlive: false })

/** Whether the selection differs from the saved one, regardless of its order. */
export const isAccessChangedProvider = derive(({ watch }) => {
  const saved = watch(vpnSettingProvider).accessControlProps
  // Deselecting 'bank' and selecting it again may move it behind 'chat'. With both sides sorted,
  // that is no change.
  return !sameContent(withSortedList(watch(accessControlStateProvider)), withSortedList(saved))
})

const withSortedList = (props: AccessControlProps) => withList(props, currentList(props).toSorted())

const withList = (props: AccessControlProps, list: readonly string[]): AccessControlProps =>
  props.mode === 'acceptSelected' ? { ...props, acceptList: list } : { ...props, rejectList: list }
