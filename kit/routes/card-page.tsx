import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { AnimatedNumber } from '../motion/animated-number.ts'
import { ArrivingSimulation } from '../motion/arriving-simulation.ts'
import { curves } from '../motion/curve.ts'
import { CurveSimulation } from '../motion/curve-simulation.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import type { Simulation } from '../motion/simulation.ts'
import { springOf } from '../motion/spring.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import { useIsMobileView } from '../shell/view-scope.ts'
import { dragBack } from './drag-back.ts'
import { useRoute } from './route-context.ts'
import { useComingAndGoing } from './use-coming-and-going.ts'
import './card-page.css'

/** A page that comes from the side over the one below, or fades in where there is more room. */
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
  const shade = useRef<HTMLDivElement>(null)

  useComingAndGoing((end) => {
    // Closed while a person draws it, it goes on from where they have it.
    const isDrawn = end === 0 && !route.isSettled && !isFading(presence)
    return isMobile || isDrawn ? slide(presence, end) : fade(presence, end)
  })

  useLayoutEffect(() => {
    const card = panel.current!
    const stops = [
      followWithStyles(card, presence, (value) => stylesAt(value, isFading(presence))),
      followWithStyles(shade.current!, presence, (value) => ({ opacity: `${value}` })),
      presence.follow(() => card.classList.toggle('at-rest', route.isSettled)),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [route, presence, panel])

  useLayoutEffect(() => {
    if (allowDragBack) return dragBack(panel.current!, route)
  }, [allowDragBack, route, panel])

  return (
    <>
      <div ref={shade} className="page-shade" />
      <div ref={panel} className="card-page" tabIndex={-1}>
        {children}
      </div>
    </>
  )
}

function slide(presence: AnimatedNumber, end: number): Simulation {
  const { value, velocity, run } = presence
  const speed = run ? velocity : (end - value) * 9
  const tolerance = { distance: 0.001, velocity: 0.01 }
  return new ArrivingSimulation(new SpringSimulation(slideSpring, value, end, speed, tolerance))
}

const slideSpring = springOf(300)

function fade({ value }: AnimatedNumber, end: number): Simulation {
  return new CurveSimulation(curves.linear, 200 * Math.abs(end - value), value, end)
}

/** Only fading takes a fixed time: whoever draws a page back sees it slide, also where there is more room. */
function isFading({ run }: AnimatedNumber): boolean {
  return run?.simulation instanceof CurveSimulation
}

function stylesAt(presence: number, isFading: boolean): Record<string, string> {
  return isFading
    ? { opacity: `${presence}`, translate: '0' }
    : { opacity: '1', translate: `calc(var(--toward-end) * ${(1 - presence) * 100}%)` }
}
