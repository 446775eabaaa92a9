import type { DnsQuery } from '../core/reports/dns-query.ts'
import type { TrackerInfo } from '../core/reports/tracker-info.ts'
import { hold, provide } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'
import { Feed } from '../state/feed.ts'

/** The latest connections through the core. */
class Requests extends Feed<TrackerInfo> {
  protected override readonly limit = 2000

  /** Shows what has become of a connection, while it is kept. */
  renew(request: TrackerInfo): void {
    const index = this.state.list.findLastIndex(({ id }) => id === request.id)
    if (index >= 0) this.replace(new Map([[index, request]]))
  }
}
export const requestsProvider = provide(Requests)
/** All since the profile was chosen. */
export const requestCountProvider = hold(0)

/** The names that the core looked up last. */
class DnsQueries extends Feed<DnsQuery> {
  protected override readonly limit = 3000
}
export const dnsQueriesProvider = provide(DnsQueries)
/** All since the profile was chosen. */
export const dnsQueryCountProvider = hold(0)

/** What another profile has seen is of no interest any more. */
export function forgetRequests(notifier: Access['notifier']): void {
  notifier(requestsProvider).clear()
  notifier(requestCountProvider).set(0)
  notifier(dnsQueriesProvider).clear()
  notifier(dnsQueryCountProvider).set(0)
}
