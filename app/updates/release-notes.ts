import { compactError } from '../common/log/compact-error.ts'
import { commonPrint } from '../common/log/log.ts'
import { parseJson } from '../common/records/json.ts'
import { boolean, integer, listOf, string, type ValueOf } from '../common/records/kind.ts'
import { nameOr } from '../common/records/lenient-kinds.ts'
import { record } from '../common/records/record.ts'

/** A type that a later version has added reads as "unknown". */
export const ChangelogType = nameOr('unknown', ['breaking', 'feat', 'fix', 'perf', 'revert'])
export type ChangelogType = ValueOf<typeof ChangelogType>

export const ChangelogEntry = record({ id: string, scope: string.orNull, text: string.or('') })
export interface ChangelogEntry extends ValueOf<typeof ChangelogEntry> {}

export const ChangelogGroup = record({
  type: ChangelogType,
  entries: listOf(ChangelogEntry).or([]),
})
export interface ChangelogGroup extends ValueOf<typeof ChangelogGroup> {}

/** What is new in one version. */
export const ChangelogVersion = record({
  version: string,
  tag: string,
  date: string.or(''),
  prerelease: boolean.or(false),
  groups: listOf(ChangelogGroup).or([]),
})
export interface ChangelogVersion extends ValueOf<typeof ChangelogVersion> {}

export const Changelog = record({
  schemaVersion: integer.or(0),
  /** The newest version comes first. */
  versions: listOf(ChangelogVersion).or([]),
})
export interface Changelog extends ValueOf<typeof Changelog> {}

/** The groups that a person is shown. */
export const visibleGroups = ({ groups }: ChangelogVersion): ChangelogGroup[] =>
  groups.filter(({ type, entries }) => type !== 'unknown' && entries.length > 0)

/** Parses the changelog that release notes contain in an HTML comment; undefined without a valid one. */
export function parseReleaseChangelog(notes: string | null): ChangelogVersion | undefined {
  const embedded = notes?.match(/<!-- velora:changelog:json(.*?)-->/s)?.[1]
  if (embedded === undefined) return undefined
  try {
    const { schemaVersion, versions } = Changelog.fromJson(parseJson(embedded))
    if (schemaVersion === 2) return versions[0]
    commonPrint.log(`changelog schema ${schemaVersion} is not supported`, 'warning')
  } catch (error) {
    commonPrint.log(`changelog decode failed ${compactError(error)}`, 'warning')
  }
  return undefined
}

/** The items of release notes: the lines that begin with a hyphen. */
export function parseReleaseBody(notes: string | null): string[] {
  const points = scopeReleaseNotes(notes ?? '').matchAll(/^[ \t]*-[ \t]+(.*)$/gm)
  return Array.from(points, ([, point = '']) => point.trim()).filter(Boolean)
}

/** The part of release notes that is marked for the app; all of them without such a mark. */
export const scopeReleaseNotes = (notes: string): string =>
  notes.match(/<!-- velora:changelog:begin -->(.*?)(?:<!-- velora:changelog:end -->|$)/s)?.[1] ??
  notes
