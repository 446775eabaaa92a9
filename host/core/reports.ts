import type { CoreEvent, CoreReport } from '../../device/core-protocol.ts'

/** Passes events on at once, except for reports, which it batches: thousands of them may come in a second. */
export function batchReports(
  tellEvent: (event: CoreEvent) => void,
  tellReports: (reports: readonly CoreReport[]) => void,
): (event: CoreEvent) => void {
  let reports: CoreReport[] = []
  const flush = () => {
    tellReports(reports)
    reports = []
  }
  return (event) => {
    if (!isReport(event)) return tellEvent(event)
    if (reports.push(event) === 1) setTimeout(flush, batchIntervalMs)
  }
}

const isReport = (event: CoreEvent): event is CoreReport =>
  event.type === 'request' ||
  event.type === 'requestTraffic' ||
  event.type === 'log' ||
  event.type === 'dns'

const batchIntervalMs = 100
