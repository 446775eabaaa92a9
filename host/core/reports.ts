import type { CoreEvent, CoreReport } from '../../device/core-protocol.ts'

/** Tells events at once, but gathers those that only report: thousands of them may come in a second. */
export function gatherReports(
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
    if (reports.push(event) === 1) setTimeout(flush, gatherFor)
  }
}

const isReport = (event: CoreEvent): event is CoreReport =>
  event.type === 'request' ||
  event.type === 'requestTraffic' ||
  event.type === 'log' ||
  event.type === 'dns'

/** In milliseconds. */
const gatherFor = 100
