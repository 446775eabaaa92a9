/** Gets the time at which the frame begins, in milliseconds on the page's clock. */
type FrameCallback = (time: number) => void

const callbacks = new Set<FrameCallback>()
const afterCallbacks = new Set<FrameCallback>()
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

/** Calls back after the motions of each frame, until the function it returns is called. Requests no frames itself. */
export function afterEachFrame(callback: FrameCallback): () => void {
  afterCallbacks.add(callback)
  return () => {
    afterCallbacks.delete(callback)
  }
}

function runFrame(time: number): void {
  request = requestAnimationFrame(runFrame)
  const inThisFrame = [...callbacks, ...afterCallbacks]
  for (const callback of inThisFrame) {
    if (!callbacks.has(callback) && !afterCallbacks.has(callback)) continue
    try {
      callback(time)
    } catch (error) {
      // A callback that fails must not stop the others.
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
