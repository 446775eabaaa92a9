/** Is told the time at which the frame begins, in milliseconds on the page's clock. */
type FrameCallback = (time: number) => void

const callbacks = new Set<FrameCallback>()
const onlookers = new Set<FrameCallback>()
let request: number | undefined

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

/** Calls back once all has moved in a frame, until the function it returns is called. It asks for no frames itself. */
export function afterEachFrame(onlooker: FrameCallback): () => void {
  onlookers.add(onlooker)
  return () => {
    onlookers.delete(onlooker)
  }
}

function runFrame(time: number): void {
  request = requestAnimationFrame(runFrame)
  const inThisFrame = [...callbacks, ...onlookers]
  for (const callback of inThisFrame) {
    if (!callbacks.has(callback) && !onlookers.has(callback)) continue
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
  }
}

/** How many motions the loop drives just now. */
export function motionCount(): number {
  return callbacks.size
}
