/** How far something follows that is pulled beyond its place: less and less, and never as far as `extent`. */
export function rubberBand(pull: number, extent: number): number {
  if (pull <= 0 || extent <= 0) return 0
  return extent * (1 - 1 / ((0.55 * pull) / extent + 1))
}
