import type { AnimationEvent } from 'react'

/** For `onAnimationStart` of an endless animation: synchronises it with all others of its kind. */
export function joinPhase({ currentTarget }: AnimationEvent): void {
  for (const animation of currentTarget.getAnimations({ subtree: true })) animation.startTime = 0
}
