/*
 * Shows the invited friends below a summary, with a filter and, if some friends have not bought
 * yet, a reminder that leads to the poster. The figures come from the props, while `Records` reads
 * the list from its own provider, so the two load independently. The filter is state of the page
 * and is applied to the loaded items only. A filter without a match therefore drives further
 * loading until a match, the end or an error stops it.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { LumiraList } from '../../../kit/lists/lumira-list.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { WavingPebbo } from '../../elements/mascot/pebbo.tsx'
import { SimplePageBody } from '../../elements/pages/page.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSegmentedControl } from '../../elements/segmented-control.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import { InviteDurationText, InviteFigures, WhileSignedIn } from '../pieces.tsx'
import { matches, type PlatformInviteRecordFilter, type PlatformInviteStats } from '../records.ts'
import { platformInviteRecordsProvider } from './records.ts'
import { InviteRecordRow } from './row.tsx'
import './page.css'

interface InviteRecordsPageProps {
  stats: PlatformInviteStats
  /**
   * The bonus for the friend, not the reward for the person. At 0 the reminder is left out, since
   * it would have no gift to name.
   */
  giftDays: number
  /** Opens the poster. Undefined without an invitation link. */
  onPoster: (() => void) | undefined
}

/** The page that lists the invited friends, and the reward for each. */
export function InviteRecordsPage({ stats, giftDays, onPoster }: InviteRecordsPageProps) {
  const texts = useAppLocalizations()
  const [filter, setFilter] = useState<PlatformInviteRecordFilter>('all')
  // With 45 invited and 1 paid, 44 are awaited. The lower limit keeps a negative number off the
  // page should more be paid than invited.
  const awaiting = Math.max(stats.invited - stats.paid, 0)
  return (
    <Scaffold title={texts.inviteRecords}>
      <WhileSignedIn>
        <div className="invite invite-list page-area">
          <SimplePageBody>
            <Card passive className="summary" radius={24}>
              <div>
                <p className="caption">{texts.inviteRecordsTotal}</p>
                <InviteDurationText days={stats.grantedDays} />
              </div>
              <InviteFigures
                figures={[
                  [texts.inviteStatInvited, stats.invited],
                  [texts.inviteStatPaid, stats.paid],
                  [texts.inviteStatAwaiting, awaiting],
                ]}
              />
            </Card>
            <SimpleSegmentedControl
              label={texts.inviteRecords}
              items={[
                ['all', texts.inviteFilterAll],
                ['rewarded', texts.inviteFilterRewarded],
                ['registered', texts.inviteStatAwaiting],
              ]}
              value={filter}
              onChange={setFilter}
            />
            <Records filter={filter} />
            {awaiting > 0 && giftDays > 0 && (
              <Card passive className="reminder" radius={24}>
                <WavingPebbo />
                <p>{texts.inviteRemind(awaiting, inviteDuration(texts, giftDays))}</p>
                <SimpleActionButton primary label={texts.inviteRemindAction} onPressed={onPoster} />
              </Card>
            )}
          </SimplePageBody>
        </div>
      </WhileSignedIn>
    </Scaffold>
  )
}

/** The filtered list. The API can't filter, so pages are loaded until one contains a match, or the list ends. */
function Records({ filter }: { filter: PlatformInviteRecordFilter }) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { items, hasMore, loading, error } = useProvider(platformInviteRecordsProvider)
  // The indexes of the list refer to this array and not to `items`, so the item count and the
  // builder must both use it.
  const shown = useMemo(() => items.filter((item) => matches(filter, item)), [items, filter])
  // The builder changes only with the shown records. The index is below `itemCount`, which is the
  // length of the same array, hence the assertion.
  const itemBuilder = useCallback(
    (index: number) => <InviteRecordRow record={shown[index]!} />,
    [shown],
  )
  const loadMore = useCallback(
    () => void notifier(platformInviteRecordsProvider).loadMore(),
    [notifier],
  )
  // True while nothing matches but later pages still might. If only the 45th friend was rewarded
  // and a page holds 20, the filter for rewards passes over pages 1 and 2 and ends its search with
  // page 3. An error ends the search as well, otherwise a failing request would be repeated
  // without pause.
  const isSearching = shown.length === 0 && hasMore && error === null
  useEffect(() => {
    // When a page arrives without a match, `loading` becomes false and the effect runs again for
    // the next page. Without the check of `loading`, it would ask while a request is still under
    // way.
    if (isSearching && !loading) loadMore()
  }, [isSearching, loading, loadMore])

  // Chooses what stands below the rows, and the order of the cases matters. A search comes first,
  // so that its indicator doesn't change between two pages. An error comes before the empty texts,
  // because a list that failed to load is not known to be empty.
  const end = () => {
    if (isSearching) return <Waiting />
    if (loading) return <ActivityIndicator size={20} />
    if (error !== null) {
      return (
        <>
          <p ref={announced} className="caption">
            {error}
          </p>
          <TextButton onClick={() => void notifier(platformInviteRecordsProvider).retry()}>
            {texts.retry}
          </TextButton>
        </>
      )
    }
    // From here on nothing is loading or has failed. With no row shown, the list has also ended,
    // so the text can say that there is no match.
    if (shown.length > 0) return null
    return (
      <p ref={announced}>
        {items.length === 0 ? texts.inviteRecordsEmpty : texts.inviteRecordsFilteredEmpty}
      </p>
    )
  }
  // The retry button vanishes as soon as loading begins again, and the focus must stay in this
  // area rather than be lost with it.
  return (
    <div ref={keepFocusWithin}>
      <LumiraList
        itemCount={shown.length}
        itemBuilder={itemBuilder}
        separatorExtent={8}
        onNearEnd={hasMore && !loading ? loadMore : undefined}
      />
      <div className="end">{end()}</div>
    </div>
  )
}
