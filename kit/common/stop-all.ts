/** One function that ends all of several things, in their order. */
export function stopAll(...stops: ((() => void) | undefined)[]): () => void {
  return () => {
    for (const stop of stops) stop?.()
  }
}
