import { dropletSpring, type Spring } from '../../../kit/motion/spring.ts'
import { SpringSimulation } from '../../../kit/motion/spring-simulation.ts'
import {
  closedFrame,
  openFrame,
  type SearchFrame,
  type SearchReturn,
  timedFrame,
} from './frames.ts'

/** An opening or closing animation of a search, as functions of the seconds since its start. */
export interface SearchMove {
  at(time: number): SearchFrame
  isDoneAt(time: number): boolean
  growthVelocityAt(time: number): number
  growthSettledAt(time: number): boolean
}

export const restingMove = (isOpen: boolean): SearchMove => ({
  at: () => (isOpen ? openFrame : closedFrame),
  isDoneAt: () => true,
  growthVelocityAt: () => 0,
  growthSettledAt: () => true,
})

/** An animation that interrupts another one at `moment`, and continues with the pill's size and speed. */
export function moveAfter(
  former: SearchMove,
  moment: number,
  way: 'opening' | SearchReturn,
): SearchMove {
  const { spring, wait, duration } = ways[way]
  const [from, end] = [former.at(moment), way === 'opening' ? openFrame : closedFrame]
  const growth = new SpringSimulation(
    spring,
    from.growth,
    end.growth,
    former.growthVelocityAt(moment),
  )
  const delay = former.growthSettledAt(moment) ? wait : 0
  const growing = (time: number) => Math.max(0, time - delay)
  const growthSettledAt = (time: number) => growth.isDoneAt(growing(time))
  const isDoneAt = (time: number) => time >= duration && growthSettledAt(time)
  return {
    at: (time) =>
      isDoneAt(time)
        ? end
        : { ...timedFrame(way, from, time), growth: growth.positionAt(growing(time)) },
    isDoneAt,
    growthVelocityAt: (time) => (time < delay ? 0 : growth.velocityAt(time - delay)),
    growthSettledAt,
  }
}

export const searchSpring: Spring = { mass: 1, stiffness: 390, damping: 29.622626487197245 }
const morphSpring: Spring = { mass: 1, stiffness: 241, damping: 23.907229032240437 }
const closeSpring: Spring = { mass: 1, stiffness: 600, damping: 36.742346141747674 }

/** `duration` and `wait` are in seconds. `wait` is the delay of a pill that isn't moving yet. */
const ways = {
  opening: { spring: searchSpring, wait: 0.05, duration: 0.29 },
  group: { spring: closeSpring, wait: 0.04, duration: 0.55 },
  morph: { spring: morphSpring, wait: 0, duration: 0.75 },
  droplet: { spring: dropletSpring, wait: 0, duration: 0.8 },
  pinch: { spring: closeSpring, wait: 0.04, duration: 0.7 },
}
