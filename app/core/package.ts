import { ascending } from '../common/collections.ts'
import { boolean, integer, string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import type { AccessSortType } from '../settings/vpn-props.ts'

/** An app installed on the device, whose traffic may be kept out of the connection. */
export const Package = record({
  packageName: string,
  label: string,
  /** Whether the app came with the device. */
  system: boolean,
  /** Whether the app may use the network. */
  internet: boolean,
  lastUpdateTime: integer,
})
export interface Package extends ValueOf<typeof Package> {}

export interface PackageFilters {
  isFilterNonInternetApp: boolean
  isFilterSystemApp: boolean
}

/** The packages that pass the filters. */
export function whereVisible(
  packages: readonly Package[],
  { isFilterNonInternetApp, isFilterSystemApp }: PackageFilters,
): Package[] {
  return packages.filter(
    ({ system, internet }) =>
      !(system && isFilterSystemApp) && (internet || !isFilterNonInternetApp),
  )
}

/** The visible packages, sorted, with the selected ones first. */
export function getViewList(
  packages: readonly Package[],
  filters: PackageFilters,
  selected: readonly string[],
  sort: AccessSortType,
): Package[] {
  const names = new Set(selected)
  const visible = whereVisible(packages, filters)
  if (sort !== 'none') visible.sort(comparisons[sort])
  const { first = [], rest = [] } = Object.groupBy(visible, ({ packageName }) =>
    names.has(packageName) ? 'first' : 'rest',
  )
  return [...first, ...rest]
}

const comparisons = {
  name: (a: Package, b: Package) => ascending(a.label, b.label),
  time: (a: Package, b: Package) => b.lastUpdateTime - a.lastUpdateTime,
}
