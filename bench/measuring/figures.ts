export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN
}

/** Rounds to two decimal places. */
export const round = (value: number): number => Math.round(value * 100) / 100
