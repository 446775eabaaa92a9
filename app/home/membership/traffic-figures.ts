import { clamp } from '../../../kit/motion/clamp.ts'
import { hasPlan, remaining, type SimpleAccount } from '../../account/plan/presentation.ts'

/** The used and remaining traffic of a plan. */
export interface TrafficFigures {
  /** Used bytes. */
  readonly used: number
  readonly allowance: number
  /** The used share, from 0 to 1. */
  readonly usedFraction: number
  readonly remainingFraction: number
  readonly level: 'success' | 'warning' | 'error'
}

/** Null without a plan, and if the API's counters are negative. */
export function trafficFigures(account: SimpleAccount): TrafficFigures | null {
  const { status, state } = account
  if (!state.subscription || !hasPlan(account)) return null
  const { u, d, transferEnable: allowance } = state.subscription
  if (Math.min(u, d, allowance) < 0) return null
  const fractionOf = (bytes: number) => (allowance > 0 ? clamp(bytes / allowance) : 0)
  const usedFraction = fractionOf(u + d)
  const isOver = status === 'expired' || status === 'exhausted'
  return {
    used: u + d,
    allowance,
    usedFraction,
    remainingFraction: fractionOf(remaining(account)),
    level: isOver ? 'error' : usedFraction >= 0.8 ? 'warning' : 'success',
  }
}
