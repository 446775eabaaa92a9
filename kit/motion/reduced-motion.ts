/** Whether the person has asked their system to keep things still. */
export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}

/** The milliseconds a motion may take: none for a person who wants things still. */
export function motionDuration(duration: number): number {
  return prefersReducedMotion() ? 0 : duration
}
