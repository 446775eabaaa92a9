import type { AnimatedNumber, Run } from './animated-number.ts'
import { linearEasing } from './css-easing.ts'
import type { Simulation } from './simulation.ts'

/**
 * Keeps an element's styles in step with a number, until the function it returns is called, which removes them. The
 * browser plays each run by itself, so that it stays smooth while the page is busy. The styles must change evenly with
 * the number, as an offset, a scale or an opacity does.
 */
export function followWithStyles(
  element: HTMLElement | SVGElement,
  number: AnimatedNumber,
  stylesAt: (value: number) => Record<string, string>,
): () => void {
  let played: Readonly<Run> | undefined
  let animation: Animation | undefined
  const unfollow = number.follow((value) => {
    const { run } = number
    if (run && run === played) return
    animation?.cancel()
    if (run?.startTime !== undefined) {
      played = run
      animation = element.animate([stylesAt(0), stylesAt(1)], timingOf(run.simulation))
      animation.startTime = run.startTime
    } else {
      for (const [name, style] of Object.entries(stylesAt(value))) {
        element.style.setProperty(name, style)
      }
    }
  })
  return () => {
    unfollow()
    animation?.cancel()
    for (const name of Object.keys(stylesAt(0))) element.style.removeProperty(name)
  }
}

/** The animation runs from the styles at 0 to those at 1. Its easing is the number itself, which may go beyond. */
function timingOf(simulation: Simulation): KeyframeAnimationOptions {
  const stepsPerSecond = 120
  const values = [simulation.positionAt(0)]
  while (!simulation.isDoneAt(values.length / stepsPerSecond)) {
    values.push(simulation.positionAt(values.length / stepsPerSecond))
  }
  const duration = (values.length / stepsPerSecond) * 1000
  return { duration, easing: linearEasing([...values, simulation.end]), fill: 'forwards' }
}
