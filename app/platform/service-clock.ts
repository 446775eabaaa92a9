import { clamp } from '../../kit/motion/clamp.ts'
import { hour, minute } from '../common/date-time.ts'

/** The service's time minus `performance.now()`, which nobody can set; undefined until it is certain. */
let lead: number | undefined

/** What a single answer has told, more than an hour off the clock. Either may be wrong. */
let doubted: { readonly lead: number; readonly toldAt: number } | undefined

/** The service's time, in milliseconds since the epoch. Until the first answer, it is this machine's. */
export const serviceNow = (): number => {
  const told = lead ?? doubted?.lead
  return told === undefined ? new Date().getTime() : performance.now() + told
}

/** Whether a time of the service has passed. Never ask this machine's clock for that: it may be hours off. */
export const isOver = (end: Date): boolean => end.getTime() <= serviceNow()

/** For what leads to the service: one wrong clock must not cut off the answers that would set it right. */
export const isOverByBothClocks = (end: Date): boolean =>
  isOver(end) && end.getTime() <= new Date().getTime()

/**
 * Sets the clock by an answer's `Date` header. The service wrote that whole second between the request, at `sentAt`,
 * and now. A clock that fits already stays unchanged, so that it runs evenly.
 *
 * A leap of more than an hour counts once the answer to a later request agrees. Until then, false is returned.
 */
export function setServiceClock(date: string | undefined, sentAt: number): boolean {
  const second = Date.parse(date ?? '')
  if (Number.isNaN(second)) return true
  const now = performance.now()
  const fit = (other: number) => clamp(other, second - now, second + 1000 - sentAt)
  const differs = (other: number, by: number) => Math.abs(fit(other) - other) > by
  const kept = lead ?? new Date().getTime() - now
  if (differs(kept, hour)) {
    if (!doubted || differs(doubted.lead, minute)) {
      doubted = { lead: fit(kept), toldAt: now }
      return false
    }
    if (sentAt < doubted.toldAt) return false
  }
  lead = fit(kept)
  doubted = undefined
  return true
}
