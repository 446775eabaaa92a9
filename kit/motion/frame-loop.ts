/** Is told the time at which the frame begins, in milliseconds on the page's clock. */
export type FrameCallback = (time: number) => void

const callbacks = new Set<FrameCallback>()
let request: number | undefined
let latestTime: number | undefined
let latestGaps: number[] = []

/**
 * Calls back in every frame from the next one on, until the function it returns is called. All motion shares this one
 * loop, and it runs only while something moves.
 */
export function onEachFrame(callback: FrameCallback): () => void {
  callbacks.add(callback)
  request ??= requestAnimationFrame(runFrame)
  return () => {
    callbacks.delete(callback)
  }
}

function runFrame(time: number): void {
  request = requestAnimationFrame(runFrame)
  if (latestTime !== undefined) latestGaps = [...latestGaps.slice(-9), time - latestTime]
  latestTime = time

  const inThisFrame = [...callbacks]
  for (const callback of inThisFrame) {
    if (!callbacks.has(callback)) continue
    try {
      callback(time)
    } catch (error) {
      // The other motions go on.
      reportError(error)
    }
  }

  if (callbacks.size === 0) {
    cancelAnimationFrame(request)
    request = undefined
    latestTime = undefined
  }
}

/** Frames per second of the display, as far as the latest motions have shown it; 0 before the first. */
export function refreshRate(): number {
  return 1000 / Math.min(...latestGaps)
}

/** The milliseconds that two frames take, to the microsecond; 0 while the refresh rate is unknown. */
export function frameIntervalOf(rate: number): number {
  return rate > 0 ? Math.trunc(2_000_000 / rate) / 1000 : 0
}
