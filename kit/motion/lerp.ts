/** The value that lies a share of the way from one to another. */
export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share
}

/** The nearest value within a range: from 0 to 1, unless another is given. The lower end wins. */
export function clamp(value: number, least = 0, most = 1): number {
  return Math.max(least, Math.min(value, most))
}
