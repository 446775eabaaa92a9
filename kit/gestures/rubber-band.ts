/** How far an element moves when it is pulled beyond its limit: less and less, and always less than `extent`. */
export function rubberBand(pull: number, extent: number): number {
  if (extent <= 0) return 0
  return Math.sign(pull) * extent * (1 - 1 / ((0.55 * Math.abs(pull)) / extent + 1))
}

/** The inverse of `rubberBand`: the pull that moves an element this far. */
export function pullFor(way: number, extent: number): number {
  const followed = Math.min(way, 0.99 * extent)
  return extent > 0 ? (extent / 0.55) * (followed / (extent - followed)) : 0
}
