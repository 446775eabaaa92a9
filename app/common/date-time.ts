import { number, string, UnreadableError } from './records/kind.ts'

// Durations in milliseconds.
export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

/** A moment, in JSON as ISO 8601 text of the local time. */
export const dateTime = string.through((text) => {
  // `Date` alone also finds a year in "line 1".
  const date = new Date(/^\d{4}-\d\d-\d\d[T ]/.test(text) ? text : Number.NaN)
  if (Number.isNaN(date.getTime())) throw new UnreadableError('a date and time')
  return date
}, localIso)

/** A moment, in JSON as whole seconds since the epoch. */
export const seconds = number.through(fromSeconds, (date) => Math.floor(date.getTime() / 1000))

/** One that is too far away for a `Date` becomes the furthest, so that it still lies before or after all others. */
export function fromSeconds(seconds: number): Date {
  // A day less than a `Date` can hold leaves room for any time zone.
  const furthest = 8.64e15 - day
  return new Date(Math.max(-furthest, Math.min(seconds * 1000, furthest)))
}

/** Whether the year has four digits. Any other is a mistake, such as milliseconds that were sent as seconds. */
export function isPlausible(date: Date): boolean {
  const year = date.getUTCFullYear()
  return year >= 0 && year <= 9999
}

/** The local date: "2024-05-01". This and those below give a dash for a time that isn't plausible. */
export const show = (date: Date): string => clockTime(date).slice(0, 10)

/** The local date and time: "2024-05-01 13:45:09". */
export const showFull = (date: Date): string => clockTime(date).slice(0, 19)

/** The same to the minute: "2024-05-01 13:45". Another zone than the local one is given in minutes ahead of UTC. */
export const showToMinute = (date: Date, zone?: number): string =>
  clockTime(date, zone).slice(0, 16)

/** Joins numbers as a clock shows them: "09:05". Fractions are dropped. */
export const clockText = (...parts: number[]): string =>
  parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')

/**
 * Whether something is to be renewed that was last renewed then, or never. The interval is in milliseconds. A time that
 * lies ahead counts as none: the clock was wrong.
 */
export function isDue(lastUpdate: Date | null, interval: number): boolean {
  const age = lastUpdate ? new Date().getTime() - lastUpdate.getTime() : Infinity
  return age < 0 || age > interval
}

function clockTime(date: Date, zone?: number): string {
  if (!isPlausible(date)) return '—'
  // The end of the year 9999 is how "never" is written, and a clock ahead of UTC is past it.
  const time = inZone(date, zone)
  return (isPlausible(time) ? time : date).toISOString().replace('T', ' ')
}

function localIso(date: Date): string {
  return inZone(date).toISOString().slice(0, -1)
}

/** What a clock there shows, as if it were UTC. */
const inZone = (date: Date, zone = -date.getTimezoneOffset()): Date =>
  new Date(date.getTime() + zone * minute)
