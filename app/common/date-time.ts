import { number, string, UnreadableError } from './records/kind.ts'

// Durations in milliseconds.
export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

/** A date and time; in JSON, ISO 8601 text in local time. */
export const dateTime = string.through((text) => {
  // `Date` alone would parse even "line 1" as a date.
  const date = new Date(/^\d{4}-\d\d-\d\d[T ]/.test(text) ? text : Number.NaN)
  if (Number.isNaN(date.getTime())) throw new UnreadableError('a date and time')
  return date
}, localIso)

/** A date and time; in JSON, whole seconds since the epoch. */
export const seconds = number.through(fromSeconds, (date) => Math.floor(date.getTime() / 1000))

/** Converts seconds since the epoch. A time beyond the range of `Date` is clamped, so that it still sorts correctly. */
export function fromSeconds(seconds: number): Date {
  // One day below the limit of `Date`, so that the offset of any time zone still fits.
  const furthest = 8.64e15 - day
  return new Date(Math.max(-furthest, Math.min(seconds * 1000, furthest)))
}

/** Whether the year has four digits. Any other is a mistake, such as milliseconds that were sent as seconds. */
export function isPlausible(date: Date): boolean {
  const year = date.getUTCFullYear()
  return year >= 0 && year <= 9999
}

/** Formats a date as "2024-05-01" in local time. An implausible date becomes a dash, here and below. */
export const show = (date: Date): string => clockTime(date).slice(0, 10)

/** Formats a date and time as "2024-05-01 13:45:09" in local time. */
export const showFull = (date: Date): string => clockTime(date).slice(0, 19)

/**
 * Formats a date and time as "2024-05-01 13:45". `zone` is the offset from UTC in minutes, by default the local one.
 */
export const showToMinute = (date: Date, zone?: number): string =>
  clockTime(date, zone).slice(0, 16)

/** Formats numbers as a clock does, such as "09:05". Fractions are dropped. */
export const clockText = (...parts: number[]): string =>
  parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')

/**
 * Whether the last update is older than the interval in milliseconds, or missing. A time in the future counts as
 * missing, because the clock was wrong.
 */
export function isDue(lastUpdate: Date | null, interval: number): boolean {
  const age = lastUpdate ? new Date().getTime() - lastUpdate.getTime() : Infinity
  return age < 0 || age > interval
}

function clockTime(date: Date, zone?: number): string {
  if (!isPlausible(date)) return '—'
  // The end of the year 9999 stands for "never", and is in the year 10000 in time zones ahead of UTC.
  const time = inZone(date, zone)
  return (isPlausible(time) ? time : date).toISOString().replace('T', ' ')
}

function localIso(date: Date): string {
  return inZone(date).toISOString().slice(0, -1)
}

/** Shifts a date by the zone's offset, so that its UTC fields show the zone's local time. */
const inZone = (date: Date, zone = -date.getTimezoneOffset()): Date =>
  new Date(date.getTime() + zone * minute)
