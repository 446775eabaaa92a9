/*
 * Renders one invited friend with the masked address, the reward, the last event and the status.
 * The row holds no state: everything is derived from the record and the current texts. The status
 * selects its label through a table, and together with the period it decides which event is told.
 */
import { memo } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { showToMinute } from '../../common/date-time.ts'
import { Facts } from '../../elements/facts.tsx'
import type { AppLocalizations, PlainTextKey } from '../../texts/app-localizations.ts'
import { planPeriodInviteLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import type { PlatformInviteRecord, PlatformInviteRecordStatus } from '../records.ts'
import './row.css'

/**
 * Filtering keeps the record objects as they are, so `memo` spares a row that is shown again with
 * the same record.
 */
export const InviteRecordRow = memo(function InviteRecordRow({
  record,
}: {
  record: PlatformInviteRecord
}) {
  const texts = useAppLocalizations()
  const { email, status, days } = record
  return (
    <Card passive className="invite-record" radius={24} data-status={status}>
      <span className="initial" aria-hidden="true">
        {graphemes.segment(email).containing(0)?.segment.toUpperCase() ?? '?'}
      </span>
      <strong className="one-line">{email}</strong>
      <strong className="earned">{days < 1 ? '—' : `+${inviteDuration(texts, days)}`}</strong>
      <p className="caption">
        <Facts text={lastEvent(record, texts)} />
      </p>
      <span className="status">{texts[statusTexts[status]]}</span>
    </Card>
  )
})

/**
 * Finds the first whole character as a reader sees it, where `email[0]` could cut an emoji in
 * half. "le***" gives "L". An empty address has no segment at 0, and the row shows "?" instead.
 */
const graphemes = new Intl.Segmenter()

/**
 * The `satisfies` clause makes a new status without a label a type error, while `as const` keeps
 * the exact keys for the lookup in the texts.
 */
const statusTexts = {
  registered: 'inviteStatAwaiting',
  rewarded: 'inviteFilterRewarded',
  pending: 'inviteStatusPending',
  revoked: 'inviteStatusRevoked',
} as const satisfies Record<PlatformInviteRecordStatus, PlainTextKey>

/**
 * Tells of the purchase if there was one, even if the reward was revoked later. Without a period
 * there is no plan to name, so the sign-up is told instead. A purchase without a time of reward
 * shows the time of the sign-up.
 */
function lastEvent(record: PlatformInviteRecord, texts: AppLocalizations): string {
  const { status, period, registeredAt, rewardedAt } = record
  return period === null || status === 'registered'
    ? texts.inviteRecordRegistered(inviteTime(registeredAt))
    : texts.inviteRecordBought(
        planPeriodInviteLabel(period, texts),
        inviteTime(rewardedAt ?? registeredAt),
      )
}

/** Formats a local time such as "03-07 09:05", and adds the year if it isn't the current one. */
function inviteTime(time: Date | null): string {
  // An unknown time leaves its place in the sentence empty.
  if (time === null) return ''
  // A time from another year doesn't contain this year's prefix, so it stays whole.
  return showToMinute(time).replace(`${new Date().getFullYear()}-`, '')
}
