import { SearchQuery, whereMatches } from '../../common/search-query.ts'
import { getViewList } from '../../core/package.ts'
import { currentList } from '../../settings/vpn-props.ts'
import { derive } from '../../state/container/provide.ts'
import { packagesProvider } from '../../state/machine/installed-apps.ts'
import { queryProvider } from '../../state/view/query.ts'
import { accessControlStateProvider } from './state.ts'
import { accessVisitProvider } from './visit.ts'

/** The settings without the selected apps, so that its watchers are not updated when a row is pressed. */
export const accessSettingsProvider = derive(({ watch }) => {
  const { acceptList: _, rejectList: __, ...settings } = watch(accessControlStateProvider)
  return settings
})

/** The apps that match the filters and the search, in display order. */
export const accessRowsProvider = derive(({ watch }) => {
  const settings = watch(accessSettingsProvider)
  const { pinned } = watch(accessVisitProvider)
  const rows = getViewList(watch(packagesProvider), settings, pinned, settings.sort)
  const query = new SearchQuery(watch(queryProvider('access')))
  return whereMatches(rows, query, ({ label, packageName }) => [label, packageName])
})

export const areAllSelectedProvider = derive(({ watch }) => {
  const rows = watch(accessRowsProvider)
  const selected = new Set(currentList(watch(accessControlStateProvider)))
  return rows.length > 0 && rows.every(({ packageName }) => selected.has(packageName))
})

/** How many installed apps are selected, filtered ones included. */
export const selectedCountProvider = derive(({ watch }) => {
  const selected = new Set(currentList(watch(accessControlStateProvider)))
  return watch(packagesProvider).filter(({ packageName }) => selected.has(packageName)).length
})
