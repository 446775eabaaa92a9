import { type Spring, springMotion } from './spring.ts'

/** An easing curve: which part of the way is covered after a part of the time, both from 0 to 1. It may overshoot. */
export type Curve = (progress: number) => number

/** The curve that CSS calls `cubic-bezier()`. */
export function cubicCurve(x1: number, y1: number, x2: number, y2: number): Curve {
  const bezier = (one: number, other: number, t: number) =>
    3 * one * t * (1 - t) ** 2 + 3 * other * t ** 2 * (1 - t) + t ** 3
  return (progress) => {
    if (progress <= 0) return 0
    if (progress >= 1) return 1
    // x grows with t: halving the range finds the t that belongs to the progress.
    let t = 0.5
    for (let step = 0.25; step > 1e-10; step /= 2) {
      t += bezier(x1, x2, t) < progress ? step : -step
    }
    return bezier(y1, y2, t)
  }
}

/**
 * The motion of a spring during `span` seconds. A spring doesn't quite arrive in that time: the rest of the way is spread
 * evenly, so that the curve ends at 1.
 */
export function springCurve(spring: Spring, span: number): Curve {
  const motion = springMotion(spring, -1, 0)
  const positionAt = (time: number) => 1 + motion.positionAt(time)
  const residual = 1 - positionAt(span)
  return (progress) => positionAt(progress * span) + residual * progress
}

/** Follows `before` up to the point (x, y), and `after` from there. Each is scaled to its part. */
function joinedCurve(before: Curve, x: number, y: number, after: Curve): Curve {
  return (progress) =>
    progress < x ? y * before(progress / x) : y + (1 - y) * after((progress - x) / (1 - x))
}

export const curves = {
  linear: (progress: number) => progress,
  ease: cubicCurve(0.25, 0.1, 0.25, 1),
  easeIn: cubicCurve(0.42, 0, 1, 1),
  easeOut: cubicCurve(0, 0, 0.58, 1),
  easeInOut: cubicCurve(0.42, 0, 0.58, 1),
  standardDecelerate: cubicCurve(0, 0, 0, 1),
  emphasized: joinedCurve(cubicCurve(0.3, 0, 0.8, 0.15), 1 / 6, 0.4, cubicCurve(0.05, 0.7, 0.1, 1)),
} satisfies Record<string, Curve>
