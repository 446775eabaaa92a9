/** The nearest number within the bounds, by default 0 and 1. */
export function clamp(value: number, min = 0, max = 1): number {
  return Math.min(Math.max(value, min), max)
}
