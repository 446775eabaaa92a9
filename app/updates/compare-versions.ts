import { ascending } from '../common/collections.ts'

/**
 * Below 0 if the first version is older, above 0 if it is newer. "1.2.0-beta.2" is older than "1.2.0", which is older
 * than its later build "1.2.0+5". Throws a `SyntaxError` for an invalid version.
 */
export function compareVersions(a: string, b: string): number {
  return compareEach(coreOf(a), coreOf(b)) || comparePreReleases(a, b) || buildOf(a) - buildOf(b)
}

const coreOf = (version: string): number[] => {
  const [major = '', minor = '0', patch = '0'] = (/^[^+-]*/.exec(version)?.[0] ?? '').split('.')
  return [major, minor, patch].map(toNumber)
}

const buildOf = (version: string): number => {
  const [, build = '0'] = version.split('+')
  return toNumber(build)
}

function toNumber(text: string): number {
  if (/^\d+$/.test(text)) return Number(text)
  throw new SyntaxError(`Not a number in a version: "${text}"`)
}

const compareEach = (a: readonly number[], b: readonly number[]): number =>
  a.map((part, index) => part - (b[index] ?? 0)).find((difference) => difference !== 0) ?? 0

function comparePreReleases(a: string, b: string): number {
  const [first, second] = [a, b].map((version) => /-([^+]+)/.exec(version)?.[1]?.split('.'))
  if (!first || !second) return Number(!first) - Number(!second)
  for (const [index, identifier] of first.entries()) {
    const other = second[index]
    if (other === undefined) return 1
    const difference = compareIdentifiers(identifier, other)
    if (difference !== 0) return difference
  }
  return first.length - second.length
}

/** Compares pre-release identifiers. Numbers come before words. */
function compareIdentifiers(a: string, b: string): number {
  const [isNumber, isOtherNumber] = [a, b].map((identifier) => /^\d+$/.test(identifier))
  if (isNumber && isOtherNumber) return Number(a) - Number(b)
  if (isNumber !== isOtherNumber) return isNumber ? -1 : 1
  return ascending(a, b)
}
