/** The nearest number within the bounds, which are those of a share unless others are given. */
export function clamp(value: number, least = 0, most = 1): number {
  return Math.min(Math.max(value, least), most)
}
