/** Combines cleanup functions into one that calls them in order. */
export function stopAll(...stops: ((() => void) | undefined)[]): () => void {
  return () => {
    for (const stop of stops) stop?.()
  }
}
