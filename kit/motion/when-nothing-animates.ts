import { motionCount } from './frame-loop.ts'

/**
 * Settles once no more than `besides` things move, and after 500 milliseconds at the latest. All that goes on without
 * end, such as the spokes of a spinner, counts as one thing.
 */
export async function whenNothingAnimates({ besides = 0 } = {}): Promise<void> {
  if (movingCount() <= besides) return
  const { promise, resolve } = Promise.withResolvers<void>()
  const timeout = setTimeout(resolve, 500)
  const look = () => {
    if (movingCount() <= besides) resolve()
    else frame = requestAnimationFrame(look)
  }
  let frame = requestAnimationFrame(look)
  await promise
  clearTimeout(timeout)
  cancelAnimationFrame(frame)
}

function movingCount(): number {
  // Animations that scripts have started belong to an `AnimatedNumber`, which `motionCount` includes.
  const styled = document
    .getAnimations()
    .filter((one) => one instanceof CSSAnimation || one instanceof CSSTransition)
    .filter(({ playState }) => playState === 'running')
  const ending = styled.filter(({ effect }) => effect?.getTiming().iterations !== Infinity)
  return motionCount() + ending.length + Math.min(styled.length - ending.length, 1)
}
