export interface Spring {
  readonly mass: number
  readonly stiffness: number
  readonly damping: number
}

/** A spring by its duration in milliseconds and its bounce: 0 is critically damped, and below 0 overdamped. */
export function springOf(duration: number, bounce = 0): Spring {
  const seconds = duration / 1000
  const stiffness = (4 * Math.PI * Math.PI) / (seconds * seconds)
  const dampingRatio = bounce > 0 ? 1 - bounce : 1 / (1 + bounce)
  return { mass: 1, stiffness, damping: dampingRatio * 2 * Math.sqrt(stiffness) }
}

/** The spring of popups and of the search bar. */
export const dropletSpring: Spring = { mass: 1, stiffness: 165, damping: 20.55237212586421 }

/** Where a number on a spring is at any time, in seconds, measured from the place where it will rest. */
export interface SpringMotion {
  positionAt(time: number): number
  velocityAt(time: number): number
}

export function springMotion(
  { mass, stiffness, damping }: Spring,
  position: number,
  velocity: number,
): SpringMotion {
  const decay = damping / (2 * mass)
  const pull = stiffness / mass
  const bend = decay * decay - pull
  const rate = Math.sqrt(Math.abs(bend))

  /** The two motions that all others are made of: one begins at 1, the other at 0 with speed 1. */
  const basis = (time: number): [even: number, odd: number] => {
    if (bend < 0) {
      const envelope = Math.exp(-decay * time)
      return [envelope * Math.cos(rate * time), (envelope * Math.sin(rate * time)) / rate]
    }
    // cosh and sinh, written so that neither a long time nor a tiny rate spoils them.
    const envelope = Math.exp((rate - decay) * time)
    const faded = -Math.expm1(-2 * rate * time)
    return [envelope * (1 - faded / 2), envelope * (rate > 0 ? faded / (2 * rate) : time)]
  }

  return {
    positionAt(time) {
      const [even, odd] = basis(time)
      return position * even + (velocity + decay * position) * odd
    },
    velocityAt(time) {
      const [even, odd] = basis(time)
      return velocity * even - (pull * position + decay * velocity) * odd
    },
  }
}
