/** The value that lies a share of the way from one to another. */
export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share
}
