/*
 * Shows any kind of ledger record as a paged list. The caller supplies a provider for the pages
 * and a function that turns one record into a row's texts, glyph and tones, so nothing here
 * depends on the record type. Scrolling near the end asks for the next page, and the footer shows
 * progress, errors, a button or the end of the list. Rows are memoised so that a new page doesn't
 * render the earlier ones again.
 */
import { memo, useCallback } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { LumiraList } from '../../../kit/lists/lumira-list.tsx'
import { NullStatus } from '../../../kit/status/null-status.tsx'
import { NullStatusSwitcher } from '../../../kit/status/null-status-switcher.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { Facts } from '../../elements/facts.tsx'
import { NullStatusIllustration } from '../../elements/icons/illustrations.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import type { PagedState } from '../../elements/paged.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentGlyphWell } from '../views/cards.tsx'
import type { AgentListProvider } from './lists.ts'
import type { AgentRow } from './rows.ts'
import './list.css'

/**
 * The record type links `list` and `rowOf`: what the provider yields is what the function must
 * accept.
 */
export interface AgentPagedListProps<T> {
  label: string
  list: AgentListProvider<T>
  /**
   * Should be the same function on each render, such as one defined at module level. A new one
   * each time would change the item builder and defeat the memoised rows.
   */
  rowOf: (item: T, texts: AppLocalizations) => AgentRow
  emptyText: string
}

/** A list of records that loads further pages when it is scrolled near its end. */
export function AgentPagedList<T>({ label, list, rowOf, emptyText }: AgentPagedListProps<T>) {
  const { notifier } = useContainer()
  const state = useProvider(list)
  const { items, hasMore, loading, error } = state
  // Neither loading nor failed. Only then does an empty list count as really empty, and only then
  // does scrolling load more. After an error the automatic loading stops, so that a failing
  // request isn't repeated with each scroll; the footer's button starts it again.
  const isIdle = !loading && error === null
  // Changes only with `items` or `rowOf`. The `!` relies on the list asking for indexes below
  // `itemCount`, which is the length of the same array.
  const itemBuilder = useCallback(
    (index: number) => <MemoRow item={items[index]!} rowOf={rowOf} />,
    [items, rowOf],
  )
  return (
    <NullStatusSwitcher
      holdArrival
      isLoading={loading}
      isEmpty={isIdle && items.length === 0}
      empty={<NullStatus illustration={NullStatusIllustration.data} title={emptyText} />}
    >
      {/* The key resets the scroll offset when the filter changes. */}
      <section key={list.key as string} className="records" aria-label={label} tabIndex={0}>
        <LumiraList
          itemCount={items.length}
          itemBuilder={itemBuilder}
          separatorExtent={8}
          onNearEnd={isIdle && hasMore ? () => void notifier(list).loadMore() : undefined}
        />
        <Footer {...state} onLoad={() => void notifier(list).retry()} />
      </section>
    </NullStatusSwitcher>
  )
}

/**
 * While loading, the spinner replaces the button. Otherwise the button appears if more pages
 * exist, with a label for loading more or for retrying; both call `onLoad`. The closing note
 * appears once no page is left.
 */
function Footer({ loading, error, hasMore, onLoad }: PagedState<unknown> & { onLoad: () => void }) {
  const texts = useAppLocalizations()
  return (
    <div className="end" ref={keepFocusWithin}>
      {error !== null && <InlineMessage level="error" message={error} />}
      {loading && <ActivityIndicator size={20} />}
      {!loading && hasMore && (
        <SimpleActionButton
          label={error === null ? texts.agentLoadMore : texts.retry}
          onPressed={onLoad}
        />
      )}
      {!hasMore && <p className="caption">{texts.agentNoMore}</p>}
    </div>
  )
}

/**
 * `memo` loses the type parameter, and the cast brings it back. Rows are compared by the identity
 * of `item` and `rowOf`, so a record that changes has to arrive as a new object to be drawn again.
 */
const MemoRow = memo(AgentRecordRow) as typeof AgentRecordRow

function AgentRecordRow<T>({ item, rowOf }: { item: T } & Pick<AgentPagedListProps<T>, 'rowOf'>) {
  // The texts are fetched here and passed in, so `rowOf` can be an ordinary function without
  // hooks. The strings in `details` also serve as React keys, so they have to differ within a row.
  const { glyph, glyphTone, title, subtitle, amount, status, details } = rowOf(
    item,
    useAppLocalizations(),
  )
  return (
    <Card passive className="record" radius={24}>
      <AgentGlyphWell glyph={glyph} tone={glyphTone} />
      <div className="words">
        <p>{title}</p>
        <p className="caption">
          <Facts text={subtitle} />
        </p>
        {details.map((detail) => (
          <p key={detail} className="caption details two-lines" title={detail}>
            <SelectableText>{detail}</SelectableText>
          </p>
        ))}
      </div>
      <div className="figures">
        <strong data-tone={amount.tone}>{amount.label}</strong>
        <p data-tone={status.tone}>{status.label}</p>
      </div>
    </Card>
  )
}
