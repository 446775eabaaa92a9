import type { Curve } from './curve.ts'

/** A curve for the browser's own animations and transitions, as the CSS function `linear()`. */
export function cssEasing(curve: Curve): string {
  const steps = 60
  return linearEasing(Array.from({ length: steps + 1 }, (_, step) => curve(step / steps)))
}

/** Passes through the values at equal intervals. */
export function linearEasing(values: readonly number[]): string {
  return `linear(${values.map((value) => Number(value.toFixed(5))).join(', ')})`
}
