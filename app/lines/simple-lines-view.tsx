import { Fragment, type ReactNode, useCallback, useId, useMemo, useState } from 'react'
import { Chip } from '../../kit/controls/chip.tsx'
import { ActivityIndicator } from '../../kit/indicators/activity-indicator.tsx'
import { SearchField } from '../../kit/input/search-field.tsx'
import { LumiraList } from '../../kit/lists/lumira-list.tsx'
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
import { lineRegionLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { linePlanProvider } from './account-answers.ts'
import { delayTestActionProvider } from './delay-test-action.ts'
import { delayTestingGroupsProvider } from './delay-testing-groups.ts'
import { groupsProvider, selectedProxyNameProvider } from './groups.ts'
import { orderSimpleLines } from './line-order.ts'
import {
  type LineGroup,
  SimpleAutoLineRow,
  SimpleLineRow,
  SimpleLockedLineRow,
} from './line-rows.tsx'
import { planGroupProvider, type SimpleLine, simpleLinesProvider } from './simple-lines.ts'
import { useColumns } from './use-columns.ts'
import { useLineDelays } from './use-line-delays.ts'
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
  const { update, isUpdating } = useProvider(linePlanProvider)
  const groupName = useProvider(planGroupProvider, (group) => group?.name)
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
  const plan = watch(linePlanProvider)
  if (plan.isLoading) return true
  if (!plan.isActive || watch(planGroupProvider)) return false
  if (watch(coreStatusProvider) === 'disconnected') return false
  return plan.isUpdating || !watch(initProvider) || watch(groupsProvider).length === 0
})

function Lines({ noLines }: { noLines: ReactNode }) {
  const texts = useAppLocalizations()
  const [columns, measured] = useColumns()
  const [search, setSearch] = useState('')
  const [chosenRegion, setChosenRegion] = useState<LineRegion | null>(null)
  const isLoading = useProvider(isLoadingProvider)
  const group = useProvider(
    planGroupProvider,
    (group): LineGroup | null =>
      group && { name: group.name, type: group.type, testUrl: group.testUrl },
  )
  const { isFree } = useProvider(linePlanProvider)
  const { automatic, available, locked } = useProvider(simpleLinesProvider)

  const found = useMemo(() => {
    const query = new SearchQuery(search)
    const find = (lines: readonly SimpleLine[]) =>
      whereMatches(lines, query, (line) => line.searchFields)
    return { available: find(available), locked: find(locked) }
  }, [search, available, locked])
  const regions = useMemo(() => countRegions([...found.available, ...found.locked]), [found])
  const region = chosenRegion && regions.has(chosenRegion) ? chosenRegion : null
  const shown = useMemo(() => {
    const isInRegion = (line: SimpleLine) => region === null || regionOf(line) === region
    return {
      available: found.available.filter(isInRegion),
      locked: found.locked.filter(isInRegion),
    }
  }, [found, region])

  if (isLoading) {
    return (
      <div className="state" role="status">
        <ActivityIndicator />
        <p>{texts.simpleLinesLoading}</p>
      </div>
    )
  }
  if (available.length + locked.length === 0 && !automatic) {
    return <div className="state">{noLines}</div>
  }
  return (
    <div className="lines" ref={measured} data-columns={columns}>
      <SearchField
        value={search}
        onChange={setSearch}
        placeholder={texts.simpleSearchLines}
        aria-label={texts.simpleSearchLines}
      />
      {regions.size > 1 && (
        <RegionFilter regions={regions} selected={region} onSelect={setChosenRegion} />
      )}
      {regions.size === 0 && <p role="status">{texts.noSearchResults}</p>}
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

const regionOf = ({ countryCode }: SimpleLine): LineRegion => lineRegionOf(countryCode ?? '')

/** In the order of the regions. */
function countRegions(lines: readonly SimpleLine[]): ReadonlyMap<LineRegion, number> {
  const byRegion = Map.groupBy(lines, regionOf)
  const present = lineRegions.filter((region) => byRegion.has(region))
  return new Map(present.map((region) => [region, byRegion.get(region)!.length]))
}

interface RegionFilterProps {
  /** With the number of lines in each. */
  regions: ReadonlyMap<LineRegion, number>
  selected: LineRegion | null
  onSelect: (region: LineRegion | null) => void
}

function RegionFilter({ regions, selected, onSelect }: RegionFilterProps) {
  const texts = useAppLocalizations()
  const total = [...regions.values()].reduce((sum, count) => sum + count, 0)
  return (
    <div className="regions">
      <Chip selected={selected === null} onClick={() => onSelect(null)}>
        {texts.simpleRegionAll} {total}
      </Chip>
      {Array.from(regions, ([region, count]) => (
        <Chip key={region} selected={region === selected} onClick={() => onSelect(region)}>
          {lineRegionLabel(region, texts)} {count}
        </Chip>
      ))}
    </div>
  )
}

interface SectionProps {
  title: string
  lines: readonly SimpleLine[]
  columns: number
}

function AvailableLines({ group, lines, ...section }: SectionProps & { group: LineGroup }) {
  const delays = useLineDelays(group)
  const { read } = useContainer()
  const [selected] = useState(() => read(selectedProxyNameProvider(group.name)))
  const ordered = useMemo(
    () =>
      orderSimpleLines(lines, ({ name, countryCode }) => ({
        group: countryCode ?? '',
        delay: delays.get(name) ?? null,
        isLocked: false,
      })),
    [lines, delays],
  )
  const rowOf = useCallback(
    (line: SimpleLine) => <SimpleLineRow group={group} line={line} />,
    [group],
  )
  return <LineSection {...section} lines={ordered} rowOf={rowOf} firstShown={selected} />
}

function LockedLines({ lines, ...section }: SectionProps) {
  const ordered = useMemo(
    () =>
      orderSimpleLines(lines, ({ countryCode }) => ({
        group: countryCode ?? '',
        delay: null,
        isLocked: true,
      })),
    [lines],
  )
  return <LineSection {...section} lines={ordered} rowOf={lockedRowOf} />
}

const lockedRowOf = (line: SimpleLine) => <SimpleLockedLineRow line={line} />

interface LineSectionProps extends SectionProps {
  rowOf: (line: SimpleLine) => ReactNode
  /** The name of the line that is in view at first. */
  firstShown?: string | null
}

/** Stays without lines too, out of sight: a person's place in it is found only once. */
function LineSection({ title, lines, columns, rowOf, firstShown }: LineSectionProps) {
  const titleId = useId()
  const [initialIndex] = useState(() =>
    Math.floor(
      Math.max(
        0,
        lines.findIndex(({ name }) => name === firstShown),
      ) / columns,
    ),
  )
  const itemBuilder = useCallback(
    (index: number) => (
      <div className="line-columns">
        {lines.slice(index * columns, (index + 1) * columns).map((line) => (
          <Fragment key={line.name}>{rowOf(line)}</Fragment>
        ))}
      </div>
    ),
    [lines, columns, rowOf],
  )
  return (
    <section aria-labelledby={titleId} hidden={lines.length === 0}>
      <h2 id={titleId}>
        {title} <span>{lines.length}</span>
      </h2>
      <LumiraList
        itemCount={Math.ceil(lines.length / columns)}
        itemKey={(index) => lines[index * columns]!.name}
        itemBuilder={itemBuilder}
        separatorExtent={8}
        initialIndex={initialIndex}
      />
    </section>
  )
}
