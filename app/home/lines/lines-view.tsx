/*
 * Builds the Lines page from the current group, the account and the catalog. Lines pass through
 * the search first and the region filter second, and then reach the sections for selectable and
 * locked lines. The search text and the chosen region are local state, while the lists come from
 * providers. Until the data has settled, a loading or empty state takes the place of the lists.
 */
import type { ReactNode } from 'react'
import { useMemo, useState } from 'react'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { SearchField } from '../../../kit/input/search-field.tsx'
import type { IconButtonData } from '../../../kit/shell/bars/icon-button-data.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import { isActive, simpleAccountProvider } from '../../account/plan/presentation.ts'
import { sessionProvider } from '../../account/session/signed-in.ts'
import { busy } from '../../account/session/state.ts'
import { SearchQuery, whereMatches } from '../../common/search-query.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { delayTestActionProvider } from '../../lines/delays/delay-test-action.ts'
import { delayTestingGroupsProvider } from '../../lines/delays/delay-testing-groups.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { type LineRegion, lineRegionOf, lineRegions } from '../../lines/region.ts'
import { derive } from '../../state/container/provide.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { initProvider } from '../../state/global-state.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { platformOnlyProvider } from '../../state/view/size.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { SimpleAccountEmptyState } from '../membership/empty-state.tsx'
import { usePlatformSubscriptionUpdateAction } from '../membership/update-action.ts'
import { useColumns } from '../use-columns.ts'
import { SimpleAutoLineRow } from './line-rows.tsx'
import { AvailableLines, LockedLines } from './line-section.tsx'
import { RegionFilter } from './region-filter.tsx'
import { lineGroupProvider, type SimpleLine, simpleLinesProvider } from './shown-lines.ts'
import { useScrollOffsets } from './use-scroll-offsets.ts'
import './lines-view.css'

/** The Lines page. */
export function SimpleLinesView() {
  const adaptive = useProvider(platformOnlyProvider)
  // One name serves both as the key for scroll offsets and as the key of the list of selectable
  // lines, so the two change together.
  const listName = useProvider(listNameProvider)
  return (
    <Frame>
      <main ref={useScrollOffsets(listName)} className="simple-lines-view" data-adaptive={adaptive}>
        <Lines adaptive={adaptive} listName={listName} />
      </main>
    </Frame>
  )
}

/** Identifies the current list of lines by profile and group. */
const listNameProvider = derive(({ watch }) => {
  // Null without a group. The profile id is included because groups of different profiles can have
  // the same name and would otherwise share a scroll position.
  const group = watch(lineGroupProvider)
  return group && `${watch(currentProfileIdProvider)} ${group.name}`
})

/** The scaffold with its actions. It is separate, so that changing actions don't render the lines again. */
function Frame({ children }: { children: ReactNode }) {
  const texts = useAppLocalizations()
  const isSignedIn = useProvider(sessionProvider) !== null
  const update = usePlatformSubscriptionUpdateAction()
  return (
    <Scaffold
      title={texts.simpleLines}
      primaryAction={useDelayTest()}
      actions={isSignedIn ? [update] : []}
    >
      {children}
    </Scaffold>
  )
}

function useDelayTest(): IconButtonData | undefined {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // Selects the name alone, as that is all the test needs of the group.
  const groupName = useProvider(lineGroupProvider, (group) => group?.name)
  const isTesting = useProvider(delayTestingGroupsProvider, (names) => names.has(groupName ?? ''))
  const isConnected = useProvider(coreStatusProvider, (status) => status === 'connected')
  // Returns after all hooks, since React requires the same hook calls when a group appears or goes
  // away.
  if (groupName === undefined) return undefined
  const test = () =>
    void notifier(taskRunnerProvider).safeRun(() =>
      notifier(delayTestActionProvider).delayTestPageGroup(groupName),
    )
  // The button stays in place without a connection but has no handler, because the test is offered
  // only while the core is connected.
  return {
    glyph: AppGlyphs.gauge,
    tooltip: texts.delayTest,
    isLoading: isTesting,
    onPressed: isConnected ? test : undefined,
  }
}

/** Whether the lines are still being loaded. */
const isLoadingProvider = derive(({ watch }) => {
  // The order of the checks matters. A group or an inactive account ends the loading before the
  // core is considered, and a disconnected core ends it because the page would otherwise wait for
  // groups indefinitely. With a connected core, an empty list of groups still counts as loading.
  const account = watch(simpleAccountProvider)
  if (account.status === 'loading') return true
  if (!isActive(account) || watch(lineGroupProvider)) return false
  if (watch(coreStatusProvider) === 'disconnected') return false
  return busy(account.state) || !watch(initProvider) || watch(groupsProvider).length === 0
})

function Lines({ adaptive, listName }: { adaptive: boolean; listName: string | null }) {
  const texts = useAppLocalizations()
  // The sections are rendered once `columns` has a value. They compute their first scroll position
  // from it on mount and don't correct it later.
  const [columns, measured] = useColumns(adaptive ? 900 : Infinity)
  const [search, setSearch] = useState('')
  // What the person chose, even if the current search has no line there. The region in effect is
  // derived below.
  const [chosenRegion, setChosenRegion] = useState<LineRegion | null>(null)
  const isLoading = useProvider(isLoadingProvider)
  const group = useProvider(lineGroupProvider)
  const isFree = useProvider(simpleAccountProvider, ({ status }) => status === 'free')
  const { automatic, available, locked } = useProvider(simpleLinesProvider)

  // Memoized because the sections sort again whenever they receive a new array. The search covers
  // the locked lines too.
  const found = useMemo(() => {
    const query = new SearchQuery(search)
    const find = (lines: readonly SimpleLine[]) =>
      whereMatches(lines, query, (line) => line.searchFields)
    return { available: find(available), locked: find(locked) }
  }, [search, available, locked])
  // Counted after the search but before the region filter. Counting the shown lines would leave
  // just the chosen region and remove the way to another.
  const regions = useMemo(() => countRegions([...found.available, ...found.locked]), [found])
  // A chosen region without matches is ignored, not cleared. With Europe chosen, a search for
  // "osa" still shows Osaka, and Europe applies again after the search.
  const region = chosenRegion && regions.has(chosenRegion) ? chosenRegion : null
  const shown = useMemo(() => {
    const isInRegion = (line: SimpleLine) => region === null || regionOf(line) === region
    return {
      available: found.available.filter(isInRegion),
      locked: found.locked.filter(isInRegion),
    }
  }, [found, region])

  // The early returns follow all hooks, so the number of hook calls is the same in each state.
  if (isLoading) {
    return (
      <div className="state">
        <ActivityIndicator />
        <p ref={announced}>{texts.simpleLinesLoading}</p>
      </div>
    )
  }
  // Counts the lines before the search. Otherwise a search without matches would show the
  // account's empty state and take away the field needed to change it.
  const hasLines = available.length + locked.length > 0
  if (!hasLines && !automatic)
    return (
      <div className="state">
        <SimpleAccountEmptyState showMascot />
      </div>
    )
  // Sections without matches stay mounted and hide themselves, which keeps their scroll position.
  // The automatic row is left out during a search, as it isn't among the searched lines.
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
      {hasLines && regions.size === 0 && <p ref={announced}>{texts.noSearchResults}</p>}
      {group && automatic && search === '' && <SimpleAutoLineRow group={group} name={automatic} />}
      {columns && group && (
        <AvailableLines
          key={listName}
          title={isFree ? texts.simpleFreeLines : texts.simpleAllLines}
          group={group}
          lines={shown.available}
          columns={columns}
        />
      )}
      {columns && (
        <LockedLines title={texts.simpleUnlockLines} lines={shown.locked} columns={columns} />
      )}
    </div>
  )
}

const regionOf = ({ countryCode }: SimpleLine): LineRegion => lineRegionOf(countryCode ?? '')

/** The number of lines in each region, in the order of `lineRegions`. */
function countRegions(lines: readonly SimpleLine[]): ReadonlyMap<LineRegion, number> {
  // The grouping is ordered by first appearance, so the regions are taken from the fixed list
  // instead and don't move when the lines do. Regions without lines are dropped, which lets the
  // size of the map tell whether a filter is useful: Tokyo, Osaka, Berlin and Oslo give two
  // regions with 2 lines each.
  const byRegion = Map.groupBy(lines, regionOf)
  const present = lineRegions.filter((region) => byRegion.has(region))
  return new Map(present.map((region) => [region, byRegion.get(region)!.length]))
}
