import type { DnsQuery } from '../core/reports/dns-query.ts'
import type { TrackerInfo } from '../core/reports/tracker-info.ts'
import { hold, provide } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'
import { Feed } from '../state/feed.ts'

/** The latest connections through the core. */
class Requests extends Feed<TrackerInfo> {
  protected override readonly limit = 2000

  /** Updates a connection, if it is still in the list. */
  renew(request: TrackerInfo): void {
    const index = this.state.list.findLastIndex(({ id }) => id === request.id)
    if (index >= 0) this.replace(new Map([[index, request]]))
  }
}
export const requestsProvider = provide(Requests)
/** The number of connections since the profile was selected. */
export const requestCountProvider = hold(0)

/** The core's latest DNS queries. */
class DnsQueries extends Feed<DnsQuery> {
  protected override readonly limit = 3000
}
export const dnsQueriesProvider = provide(DnsQueries)
/** The number of DNS queries since the profile was selected. */
export const dnsQueryCountProvider = hold(0)

/** Clears the lists and counts when the profile changes. */
export function forgetRequests(notifier: Access['notifier']): void {
  notifier(requestsProvider).clear()
  notifier(requestCountProvider).set(0)
  notifier(dnsQueriesProvider).clear()
  notifier(dnsQueryCountProvider).set(0)
}
