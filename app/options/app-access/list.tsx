/*
 * Draws the rows of `accessRowsProvider`, or a spinner, an empty notice or a load failure in their
 * place. Rows, search text and visit state come from three providers, and a retry goes back to the
 * visit, whose result returns through the same providers. A row's tick is not part of the row
 * data: each item watches the selection for itself and toggles its own name there.
 */
import { memo, useCallback } from 'react'
import { ActivityRelay } from '../../../kit/indicators/activity-relay.tsx'
import { LumiraList } from '../../../kit/lists/lumira-list.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { NullStatusSwitcher } from '../../../kit/status/null-status-switcher.tsx'
import { SearchQuery } from '../../common/search-query.ts'
import type { Package } from '../../core/package.ts'
import { NullStatusIllustration } from '../../elements/icons/illustrations.ts'
import { PackageIcon } from '../../elements/icons/package-icon.tsx'
import { LoadFailure } from '../../elements/pages/load-failure.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { currentList } from '../../settings/vpn-props.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { queryProvider } from '../../state/view/query.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { accessRowsProvider } from './rows.ts'
import { accessControlStateProvider } from './state.ts'
import { accessVisitProvider } from './visit.ts'

/** The installed apps, or why none is shown. */
export function PackageList() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const rows = useProvider(accessRowsProvider)
  const query = useProvider(queryProvider('access'))
  // `failure` is used only in the slot for an empty list. When a reload fails while apps are
  // known, the rows stay and the visit reports the failure in a banner.
  const { isLoaded, failure } = useProvider(accessVisitProvider)
  // Both callbacks change only together with `rows`, so other renders hand the list the same
  // functions. The `!` relies on `itemCount` being the length of this same array.
  const itemBuilder = useCallback((at: number) => <PackageListItem {...rows[at]!} />, [rows])
  const itemKey = useCallback((at: number) => rows[at]!.packageName, [rows])
  return (
    <NullStatusSwitcher
      isLoading={!isLoaded}
      isEmpty={rows.length === 0}
      isSearching={new SearchQuery(query).isNotEmpty}
      loading={
        <div className="waiting">
          <ActivityRelay />
        </div>
      }
      empty={
        failure === null ? (
          <NullStatus illustration={NullStatusIllustration.apps} title={texts.noData} />
        ) : (
          <LoadFailure
            message={failure}
            onRetry={() => void notifier(accessVisitProvider).load()}
          />
        )
      }
    >
      {/* The key resets the scroll offset when the search changes. */}
      <div key={query} className="packages">
        <LumiraList
          itemCount={rows.length}
          itemBuilder={itemBuilder}
          itemKey={itemKey}
          itemExtent={72}
        />
      </div>
    </NullStatusSwitcher>
  )
}

/**
 * The package is spread into separate props, so `memo` compares its fields and not the object. A
 * new `rows` array with equal packages doesn't render the items again.
 */
const PackageListItem = memo(function PackageListItem({ packageName, label }: Package) {
  const { notifier } = useContainer()
  // Reduced to this row's own boolean, which stays the same when another row is pressed.
  const isSelected = useProvider(accessControlStateProvider, (choice) =>
    currentList(choice).includes(packageName),
  )
  return (
    <ListItem.checkbox
      leading={<PackageIcon packageName={packageName} size={48} />}
      title={label}
      subtitle={packageName}
      value={isSelected}
      onChanged={() => notifier(accessControlStateProvider).toggle(packageName)}
    />
  )
})
