/*
 * Checks the closed formulas for springs against forces added up step by step, and then what is
 * built on them: simulations that rest exactly at their end, curves that end at 1, and motions
 * that stop at the first crossing. One set of springs runs through the first three tests.
 */
import { describe, expect, test } from 'vitest'
import { ArrivingSimulation } from './arriving-simulation.ts'
import { springCurve } from './curve.ts'
import { dropletSpring, type Spring, springMotion, springOf } from './spring.ts'
import { SpringSimulation } from './spring-simulation.ts'

/**
 * The damping decides the branch in `springMotion`: 8 against a critical 20 swings, 90 against 20
 * creeps, and 32 at a stiffness of 256 makes `bend` exactly 0, where dividing by `rate` would
 * fail.
 */
const springs: Record<string, Spring> = {
  bouncing: { mass: 1, stiffness: 100, damping: 8 },
  'of another mass': { mass: 3, stiffness: 165, damping: 20 },
  critical: springOf(300),
  'critical to the last digit': { mass: 1, stiffness: 256, damping: 32 },
  heavy: { mass: 1, stiffness: 100, damping: 90 },
}

describe.each(Object.entries(springs))('a %s spring', (_, spring) => {
  test('moves as its forces push it', () => {
    const motion = springMotion(spring, -1, 9)
    const step = 1e-5
    let position = -1
    let velocity = 9
    // 100,000 steps of 1e-5 seconds make one second, compared at every twentieth of it.
    for (let count = 1; count <= 100_000; count++) {
      // The midpoint rule: half a step with the forces here, the whole step with the forces found there.
      const force = (x: number, v: number) =>
        (-spring.stiffness * x - spring.damping * v) / spring.mass
      const halfPosition = position + (velocity * step) / 2
      const halfVelocity = velocity + (force(position, velocity) * step) / 2
      position += halfVelocity * step
      velocity += force(halfPosition, halfVelocity) * step
      if (count % 5000 === 0) {
        expect(motion.positionAt(count * step)).toBeCloseTo(position, 6)
        expect(motion.velocityAt(count * step)).toBeCloseTo(velocity, 5)
      }
    }
  })

  test('comes to rest exactly at its end, however long one waits', () => {
    const simulation = new SpringSimulation(spring, 20, 300, -50)
    expect(simulation.isDoneAt(0)).toBe(false)
    // After 100,000 seconds a plain cosh would be Infinity and its decay 0, which multiply to NaN.
    for (const time of [60, 100_000]) {
      expect(simulation.positionAt(time)).toBe(300)
      expect(simulation.velocityAt(time)).toBe(0)
    }
  })

  test('as a curve leads from 0 to exactly 1', () => {
    for (const span of [0.1, 0.404, 3]) {
      const curve = springCurve(spring, span)
      expect(curve(0)).toBe(0)
      expect(curve(1)).toBe(1)
    }
  })
})

test('a spring of a duration and a bounce has the stiffness and damping that belong to them', () => {
  // A bounce of -0.5 gives a damping ratio of 1 / 0.5 = 2, twice the critical 41.8879.
  const cases = [
    [260, 0.18, 584.0003, 39.6324],
    [500, 0.32, 157.9137, 17.0903],
    [120, 0, 2741.5568, 104.7198],
    [300, -0.5, 438.6491, 83.7758],
  ] as const
  for (const [duration, bounce, stiffness, damping] of cases) {
    const spring = springOf(duration, bounce)
    expect(spring.stiffness).toBeCloseTo(stiffness, 4)
    expect(spring.damping).toBeCloseTo(damping, 4)
  }
})

test('a motion that only has to arrive ends at the first crossing, in both directions', () => {
  for (const [start, end] of [
    [0, 1],
    [1, 0],
  ] as const) {
    const arriving = new ArrivingSimulation(new SpringSimulation(dropletSpring, start, end))
    let time = 0
    while (!arriving.isDoneAt(time)) time += 0.001
    expect(Math.abs(arriving.positionAt(time) - end)).toBeLessThan(0.01)
    // Still moving, so it was the crossing that ended it and not the spring coming to rest.
    expect(Math.abs(arriving.velocityAt(time))).toBeGreaterThan(0.1)
  }
})

test('a motion that starts at its end arrives only when its spring is at rest', () => {
  // Start and end are both 1, so there is no side to cross from, and the speed of 5 carries the
  // number away and back.
  const spring = new SpringSimulation(dropletSpring, 1, 1, 5)
  const arriving = new ArrivingSimulation(spring)
  for (let time = 0; time < 2; time += 0.01) {
    expect(arriving.isDoneAt(time)).toBe(spring.isDoneAt(time))
  }
})
