/*
 * Shows the lines of the account's plan, with a search, a filter by region and header buttons to
 * update the plan and to test delays. Lines first narrows the available and locked lines by the
 * search, then counts the regions among the matches, and last applies the chosen region. Until the
 * plan and the core's groups are there, isLoadingProvider puts an indicator in place of the list.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import { SearchField } from '../../kit/input/search-field.tsx'
import { AppBarActionButton } from '../../kit/shell/app-bar-action-button.tsx'
import { SurfaceScope } from '../../kit/theme/surface-scope.tsx'
import { type LineRegion, lineRegionOf, lineRegions } from '../common/line-region.ts'
import { SearchQuery, whereMatches } from '../common/search-query.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { SimpleScaffold } from '../elements/simple-scaffold.tsx'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { initProvider } from '../state/global-state.ts'
import { derive } from '../state/provide.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { linePlanProvider } from './account-answers.ts'
import { delayTestActionProvider } from './delay-test-action.ts'
import { delayTestingGroupsProvider } from './delay-testing-groups.ts'
import { groupsProvider } from './groups.ts'
import { SimpleAutoLineRow } from './line-rows.tsx'
import { AvailableLines, LockedLines } from './line-section.tsx'
import { RegionFilter } from './region-filter.tsx'
import { lineGroupProvider, type SimpleLine, simpleLinesProvider } from './simple-lines.ts'
import { useColumns } from './use-columns.ts'
import './simple-lines-view.css'

/** The Lines page. What the account has to say where there is no line comes as `children`. */
export function SimpleLinesView({ children }: { children?: ReactNode }) {
  const texts = useAppLocalizations()
  return (
    <SimpleScaffold title={texts.simpleLines} actions={<Actions />}>
      <main className="simple-lines-view">
        <Lines noLines={children} />
      </main>
    </SimpleScaffold>
  )
}

function Actions() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // update can be missing, and then there is no refresh button.
  const { update, isUpdating } = useProvider(linePlanProvider)
  // Undefined while the plan has no group, which leaves out the delay test button. With a group, a
  // press only has an effect while the core is connected.
  const groupName = useProvider(lineGroupProvider, (group) => group?.name)
  const isTesting = useProvider(delayTestingGroupsProvider, (names) => names.has(groupName ?? ''))
  const isConnected = useProvider(coreStatusProvider, (status) => status === 'connected')
  const test = (name: string) =>
    void notifier(taskRunnerProvider).safeRun(() =>
      notifier(delayTestActionProvider).delayTestPageGroup(name),
    )
  return (
    <>
      {update && (
        <AppBarActionButton
          data={{
            glyph: AppGlyphs.refresh,
            tooltip: texts.platformUpdateSubscription,
            isLoading: isUpdating,
            onPressed: update,
          }}
        />
      )}
      {groupName !== undefined && (
        <AppBarActionButton
          data={{
            glyph: AppGlyphs.gauge,
            tooltip: texts.delayTest,
            isLoading: isTesting,
            onPressed: isConnected ? () => test(groupName) : undefined,
          }}
        />
      )}
    </>
  )
}

/** Whether there will be lines in a moment. */
const isLoadingProvider = derive(({ watch }) => {
  // The order matters. A plan that is still loading always means waiting, while an inactive plan
  // or a group that is already there ends it. A disconnected core ends it too, so the page doesn't
  // wait for groups without one. Past these checks, an update, an unfinished start or an empty
  // list of groups means that lines may still come.
  const plan = watch(linePlanProvider)
  if (plan.isLoading) return true
  if (!plan.isActive || watch(lineGroupProvider)) return false
  if (watch(coreStatusProvider) === 'disconnected') return false
  return plan.isUpdating || !watch(initProvider) || watch(groupsProvider).length === 0
})

function Lines({ noLines }: { noLines: ReactNode }) {
  const texts = useAppLocalizations()
  // Both sections of lines wait until columns has a value, while the element that takes the
  // measured ref renders without it.
  const [columns, measured] = useColumns()
  const [search, setSearch] = useState('')
  const [chosenRegion, setChosenRegion] = useState<LineRegion | null>(null)
  const isLoading = useProvider(isLoadingProvider)
  const group = useProvider(lineGroupProvider)
  const { isFree } = useProvider(linePlanProvider)
  const { automatic, available, locked } = useProvider(simpleLinesProvider)

  const found = useMemo(() => {
    const query = new SearchQuery(search)
    const find = (lines: readonly SimpleLine[]) =>
      whereMatches(lines, query, (line) => line.searchFields)
    return { available: find(available), locked: find(locked) }
  }, [search, available, locked])
  // Counts the matches of the search before the region filter, so choosing one region doesn't make
  // the others vanish from the filter.
  const regions = useMemo(() => countRegions([...found.available, ...found.locked]), [found])
  // A chosen region without matches is ignored but not forgotten. With Europe chosen, a search
  // that finds only Asian lines shows them all, and clearing it brings back the European ones.
  const region = chosenRegion && regions.has(chosenRegion) ? chosenRegion : null
  const shown = useMemo(() => {
    const isInRegion = (line: SimpleLine) => region === null || regionOf(line) === region
    return {
      available: found.available.filter(isInRegion),
      locked: found.locked.filter(isInRegion),
    }
  }, [found, region])

  // Stays below the hooks, as React needs the same hooks to run in every render.
  if (isLoading) {
    return (
      <div className="state" role="status">
        <ActivityIndicator />
        <p>{texts.simpleLinesLoading}</p>
      </div>
    )
  }
  // Looks at the lines before search and filter. A search without matches therefore keeps its
  // field and says that nothing was found, instead of showing noLines.
  const hasLines = available.length + locked.length > 0
  if (!hasLines && !automatic) return <div className="state">{noLines}</div>
  // The row for the automatic line disappears during a search but ignores the region filter. The
  // key gives AvailableLines fresh state when the group changes.
  return (
    <div className="lines" ref={measured}>
      {hasLines && (
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder={texts.simpleSearchLines}
          aria-label={texts.simpleSearchLines}
        />
      )}
      {regions.size > 1 && (
        <RegionFilter regions={regions} selected={region} onSelect={setChosenRegion} />
      )}
      {hasLines && regions.size === 0 && <p role="status">{texts.noSearchResults}</p>}
      <SurfaceScope level="card">
        {group && automatic && search === '' && (
          <SimpleAutoLineRow group={group} name={automatic} />
        )}
        {columns && group && (
          <AvailableLines
            key={group.name}
            title={isFree ? texts.simpleFreeLines : texts.simpleAllLines}
            group={group}
            lines={shown.available}
            columns={columns}
          />
        )}
        {columns && (
          <LockedLines title={texts.simpleUnlockLines} lines={shown.locked} columns={columns} />
        )}
      </SurfaceScope>
    </div>
  )
}

/**
 * A line without a country code counts under 'other'.
 */
const regionOf = ({ countryCode }: SimpleLine): LineRegion => lineRegionOf(countryCode ?? '')

/** In the order of the regions. */
function countRegions(lines: readonly SimpleLine[]): ReadonlyMap<LineRegion, number> {
  // Map.groupBy keeps the order in which regions first turn up, so the result is rebuilt along
  // lineRegions. Lines in TR, JP and JP give eastAsia 2, then middleEast 1. Regions without lines
  // get no entry, which the checks of size and has() in Lines rely on.
  const byRegion = Map.groupBy(lines, regionOf)
  const present = lineRegions.filter((region) => byRegion.has(region))
  return new Map(present.map((region) => [region, byRegion.get(region)!.length]))
}
