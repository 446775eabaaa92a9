import { take, takeFirstValid } from '../text.ts'

const longest = 64

/** Makes a label unique by a number in brackets: "Home", "Home(1)", "Home(2)". */
export function uniqueLabelFor(
  label: string,
  fallback: string,
  isTaken: (label: string) => boolean,
): string {
  const wanted = take(takeFirstValid(label, fallback), longest).trim()
  if (!isTaken(wanted)) return wanted
  const [, base = wanted, count = 0] = /^(.*)\((\d{1,9})\)$/s.exec(wanted) ?? []
  for (let next = Number(count) + 1; ; next++) {
    const suffix = `(${next})`
    const counted = take(base, longest - suffix.length) + suffix
    if (!isTaken(counted)) return counted
  }
}
