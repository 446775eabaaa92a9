import type { AnimationEvent } from 'react'

/** For `onAnimationStart` of a motion without end: all that are seen at once then move as one. */
export function joinPhase({ currentTarget }: AnimationEvent): void {
  for (const animation of currentTarget.getAnimations({ subtree: true })) animation.startTime = 0
}
