/** How long a test waits for something to happen: long enough for a busy machine, and short enough to report a hang. */
export const waitTimeoutMs = 40_000
