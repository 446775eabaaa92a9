/** Calls back in the next frame and whenever an element changes its size, until the function it returns is called. */
export function followSizes(elements: Iterable<Element>, follower: () => void): () => void {
  const sizes = new ResizeObserver(follower)
  for (const element of elements) sizes.observe(element)
  return () => sizes.disconnect()
}
