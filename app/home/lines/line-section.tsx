/*
 * Lays out lines as titled lists with several lines per list item, sorted by country and delay.
 * Selectable and locked lines share one section component and differ in the delays, the row
 * renderer and the line to start at. Since the list works with items and not lines, each index is
 * converted with the number of columns.
 */
import { Fragment, type ReactNode, useCallback, useId, useMemo, useState } from 'react'
import { LumiraList } from '../../../kit/lists/lumira-list.tsx'
import { selectedProxyNameProvider } from '../../lines/groups.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { orderSimpleLines } from './line-order.ts'
import { SimpleLineRow, SimpleLockedLineRow } from './line-rows.tsx'
import type { LineGroup, SimpleLine } from './shown-lines.ts'
import { type LineDelays, useLineDelays } from './use-line-delays.ts'
import './line-section.css'

interface SectionProps {
  title: string
  lines: readonly SimpleLine[]
  /** The number of lines per row. */
  columns: number
}

/** The lines that the person can select, the fastest first. The list opens scrolled to the selected one. */
export function AvailableLines({ group, ...section }: SectionProps & { group: LineGroup }) {
  const { read } = useContainer()
  // Read once on mount without subscribing, because it serves just the initial scroll position. A
  // later selection must not move the list.
  const [inUse] = useState(() => read(selectedProxyNameProvider(group.name)))
  // Keeps its identity while the group is the same. A new function on each render would also renew
  // the item builder that depends on it.
  const rowOf = useCallback(
    (line: SimpleLine) => <SimpleLineRow group={group} line={line} />,
    [group],
  )
  return <LineSection {...section} delays={useLineDelays(group)} rowOf={rowOf} inUse={inUse} />
}

export function LockedLines(section: SectionProps) {
  return <LineSection {...section} delays={untested} rowOf={lockedRowOf} inUse={null} />
}

/**
 * Declared outside the component, as is the row function below, so that the memoized order isn't
 * computed again on each render. An empty map gives every locked line a null delay.
 */
const untested: LineDelays = new Map()
const lockedRowOf = (line: SimpleLine) => <SimpleLockedLineRow line={line} />

interface LineSectionProps extends SectionProps {
  /**
   * Keyed by the line's technical name. A missing entry counts as untested.
   */
  delays: LineDelays
  rowOf: (line: SimpleLine) => ReactNode
  inUse: string | null
}

/** A titled list of lines. Without lines it is only hidden, because a new one would scroll to its start again. */
function LineSection({ title, lines, columns, delays, rowOf, inUse }: LineSectionProps) {
  const titleId = useId()
  // Lines without a country share the group "" and so stay together.
  const ordered = useMemo(
    () =>
      orderSimpleLines(lines, ({ name, countryCode, isLocked }) => ({
        group: countryCode ?? '',
        delay: delays.get(name) ?? null,
        isLocked,
      })),
    [lines, delays],
  )
  // Computed once, on mount. With 3 columns, the line at index 7 is in item 2. If the line isn't
  // found, -1 would give a negative item, which `Math.max` turns into 0.
  const [initialIndex] = useState(() => {
    const index = ordered.findIndex(({ name }) => name === inUse)
    return Math.max(0, Math.floor(index / columns))
  })
  // One item holds up to `columns` lines. Seven lines in 3 columns make 3 items, and the last
  // slice, from 6 to 9, yields a single line.
  const itemBuilder = useCallback(
    (index: number) => (
      <div className="columns">
        {ordered.slice(index * columns, (index + 1) * columns).map((line) => (
          <Fragment key={line.name}>{rowOf(line)}</Fragment>
        ))}
      </div>
    ),
    [ordered, columns, rowOf],
  )
  return (
    <section
      className="line-section"
      aria-labelledby={titleId}
      hidden={lines.length === 0}
      style={{ '--columns': columns }}
    >
      <h2 id={titleId}>
        {title} <span>{lines.length}</span>
      </h2>
      <LumiraList
        itemCount={Math.ceil(lines.length / columns)}
        itemKey={(index) => ordered[index * columns]!.name}
        itemBuilder={itemBuilder}
        separatorExtent={8}
        initialIndex={initialIndex}
      />
    </section>
  )
}
