/** Whether the system is set to reduced motion. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}

/** The duration of a motion in milliseconds: 0 with reduced motion. */
export function motionDuration(duration: number): number {
  return prefersReducedMotion() ? 0 : duration
}
