import { number, string, UnreadableError } from './records/kind.ts'

// In milliseconds.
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
export const seconds = number.through(
  (value) => new Date(value * 1000),
  (date) => Math.floor(date.getTime() / 1000),
)

/** The local date: "2024-05-01". */
export const show = (date: Date): string => localIso(date).slice(0, 10)

/** The local date and time: "2024-05-01 13:45:09". */
export const showFull = (date: Date): string => localIso(date).slice(0, 19).replace('T', ' ')

/** The same to the minute: "2024-05-01 13:45". */
export const showToMinute = (date: Date): string => showFull(date).slice(0, -3)

/** As a clock shows them: "09:05". What is less than one is left out. */
export const clockText = (...parts: number[]): string =>
  parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')

export const isBeforeNow = (date: Date): boolean => date.getTime() < Date.now()

/**
 * Whether something is to be renewed that was last renewed then, or never. The interval is in milliseconds. A time that
 * lies as far ahead is one of a clock that was wrong.
 */
export const isDue = (lastUpdate: Date | null, interval: number): boolean =>
  lastUpdate === null || Math.abs(Date.now() - lastUpdate.getTime()) > interval

function localIso(date: Date): string {
  const local = new Date(date.getTime() - date.getTimezoneOffset() * minute)
  return local.toISOString().slice(0, -1)
}
