export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN
}

/** To two places behind the point. */
export const round = (value: number): number => Math.round(value * 100) / 100
