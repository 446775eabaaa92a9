/** The sort key of a proxy. */
export interface DelayState {
  /** Milliseconds; 0 without a result, -1 when the test timed out, less when it failed. */
  delay: number
  /** Whether the proxy is a group. */
  group: boolean
}

/** Sorts by delay, then untested, timed out and failed proxies. Of equal ones, groups come first. */
export function compareTo(a: DelayState, b: DelayState): number {
  return rank(a.delay) - rank(b.delay) || a.delay - b.delay || Number(b.group) - Number(a.group)
}

function rank(delay: number): number {
  if (delay > 0) return 0
  return delay === 0 ? 1 : delay === -1 ? 2 : 3
}
