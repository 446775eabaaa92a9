import { clamp } from '../../kit/motion/clamp.ts'

/** The service's time minus `performance.now()`, which nobody can set; undefined before the first answer. */
let lead: number | undefined

/** The service's time, in milliseconds since the epoch. Until the first answer, it is this machine's. */
export const serviceNow = (): number =>
  lead === undefined ? new Date().getTime() : performance.now() + lead

/** Whether a time of the service has passed. Never ask this machine's clock for that: it may be hours off. */
export const isOver = (end: Date): boolean => end.getTime() <= serviceNow()

/**
 * Sets the clock by an answer's `Date` header. The service wrote that whole second between the request, at `sentAt`,
 * and now. A clock that fits already stays unchanged, so that it runs evenly.
 */
export function setServiceClock(date: string | undefined, sentAt: number): void {
  const second = Date.parse(date ?? '')
  if (Number.isNaN(second)) return
  const now = performance.now()
  lead = clamp(serviceNow() - now, second - now, second + 1000 - sentAt)
}
