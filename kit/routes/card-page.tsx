/*
 * Renders a page as a card whose motion follows the `presence` of its route, from 0 (gone) to 1
 * (in place). `useComingAndGoing` is given a simulation towards either end, and a layout effect
 * turns the values of `presence` into styles. No flag records whether the page slides or fades:
 * the styles go by the class of the simulation that is running, so the two always agree.
 */
import { type ReactNode, useLayoutEffect } from 'react'
import { stopAll } from '../common/stop-all.ts'
import type { AnimatedNumber } from '../motion/animated-number.ts'
import { ArrivingSimulation } from '../motion/arriving-simulation.ts'
import { curves } from '../motion/curve.ts'
import { CurveSimulation } from '../motion/curve-simulation.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import type { Simulation } from '../motion/simulation.ts'
import { springOf } from '../motion/spring.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import { useIsMobileView } from '../shell/view-scope.ts'
import { useDragBack } from './drag-back.ts'
import { PageShade } from './page-shade.tsx'
import { useRoute } from './route-context.ts'
import { presenceTolerance, useComingAndGoing } from './use-coming-and-going.ts'
import { slidingIn } from './use-presence-styles.ts'
import './card-page.css'

/** A page that slides in from the side over the one below, or fades in if the window is wide. */
export function CardPage({
  allowDragBack,
  children,
}: {
  allowDragBack: boolean
  children: ReactNode
}) {
  const { route, panel } = useRoute()
  const { presence } = route
  const isMobile = useIsMobileView()

  useComingAndGoing((end) => {
    // A page that is closed during a drag slides on from there.
    const isDrawn = end === 0 && !route.isSettled && !isFading(presence)
    // In a wide window, a page closed at rest or halfway through a fade fades out, while one left
    // unsettled by a drag slides.
    return isMobile || isDrawn ? slide(presence, end) : fade(presence, end)
  })

  useLayoutEffect(() => {
    const card = panel.current!
    return stopAll(
      followWithStyles(card, presence, (value) => stylesAt(value, isFading(presence))),
      presence.follow(() => card.classList.toggle('at-rest', route.isSettled)),
    )
  }, [route, presence, panel])

  useDragBack(allowDragBack)

  return (
    <>
      <PageShade />
      <div
        ref={panel}
        className="card-page"
        role="group"
        tabIndex={-1}
        aria-labelledby={route.titleId}
      >
        {children}
      </div>
    </>
  )
}

function slide(presence: AnimatedNumber, end: number): Simulation {
  const { value, velocity, run } = presence
  // A running motion hands on its velocity, so turning around causes no jolt. From a standstill,
  // the speed is 9 times the way left: 9 from 0 to 1, and -9 from 1 to 0.
  const speed = run ? velocity : (end - value) * 9
  return new ArrivingSimulation(
    new SpringSimulation(slideSpring, value, end, speed, presenceTolerance),
  )
}

const slideSpring = springOf(300)

function fade({ value }: AnimatedNumber, end: number): Simulation {
  // The duration shrinks with the way left: 200 from 0 to 1, but 80 from 0.4 to 0.
  return new CurveSimulation(curves.linear, 200 * Math.abs(end - value), value, end)
}

/** Whether the current motion is a fade, which alone has a fixed duration. After a drag, pages slide in any window. */
function isFading({ run }: AnimatedNumber): boolean {
  // Without a run this is false, so a page at rest gets the styles of a slide.
  return run?.simulation instanceof CurveSimulation
}

/**
 * A fade holds the page in place, and a slide makes it opaque, so neither keeps what the other has
 * left in these styles.
 */
function stylesAt(presence: number, isFading: boolean): Record<string, string> {
  return isFading
    ? { opacity: `${presence}`, translate: '0' }
    : { opacity: '1', ...slidingIn(presence) }
}
