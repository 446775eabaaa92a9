/** How far something follows that is pulled beyond its place: less and less, and never as far as `extent`. */
export function rubberBand(pull: number, extent: number): number {
  if (extent <= 0) return 0
  return Math.sign(pull) * extent * (1 - 1 / ((0.55 * Math.abs(pull)) / extent + 1))
}

/** The pull that has brought it this far. */
export function pullFor(way: number, extent: number): number {
  const followed = Math.min(way, 0.99 * extent)
  return extent > 0 ? (extent / 0.55) * (followed / (extent - followed)) : 0
}
