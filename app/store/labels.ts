/*
 * Turns the store's records into text for the person: an offer's name, the kind of purchase, an
 * order's status and its dates. The two label functions for operation and status look up a text
 * key in a table and then read that key from the given localizations, so the tables hold no
 * language of their own.
 */
import { fromSeconds, showToMinute } from '../common/date-time.ts'
import type { AppLocalizations, PlainTextKey } from '../texts/app-localizations.ts'
import { planPeriodLabel } from '../texts/labels.ts'
import type { OrderStatus } from './records/order.ts'
import type { PlatformPlanPeriod } from './records/period.ts'
import type { PlatformPlan } from './records/plan.ts'

/** An offer's plan and period, such as "Premium · Yearly". */
export const offerLabel = (
  { plan, period }: { plan: PlatformPlan; period: PlatformPlanPeriod },
  texts: AppLocalizations,
): string => `${plan.name} · ${planPeriodLabel(period, texts)}`

/** The kind of purchase, such as a renewal. */
export const storeOperationLabel = (operation: string, texts: AppLocalizations): string =>
  texts[operations.get(operation) ?? 'storeBuy']

/**
 * The operation is a plain string, so one that isn't listed here is labelled 'storeBuy'. A map
 * finds just its own entries, whereas an object would also answer to inherited names such as
 * 'constructor'.
 */
const operations = new Map<string, PlainTextKey>([
  ['renewal', 'simpleStoreRenew'],
  ['change', 'storeChange'],
  ['reset', 'storePeriodResetTraffic'],
])

export const orderStatusLabel = (status: OrderStatus, texts: AppLocalizations): string =>
  texts[statuses[status]]

/**
 * The `Record` type makes the compiler demand a text for a newly added status. An 'unknown' order
 * reads the same as a cancelled one.
 */
const statuses: Record<OrderStatus, PlainTextKey> = {
  unpaid: 'storePaymentStatusPending',
  activating: 'storePaymentStatusProcessing',
  cancelled: 'storePaymentCancelledTitle',
  completed: 'storePaymentStatusCompleted',
  credited: 'storePaymentStatusCredited',
  unknown: 'storePaymentCancelledTitle',
}

/** Formats a time such as "2024-05-01 13:45" in UTC+8, the service's time zone. */
export const formatStoreOrderDate = (seconds: number): string =>
  showToMinute(fromSeconds(seconds), 8 * 60)
