import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import type { Release } from './check-for-update.ts'
import {
  type ChangelogType,
  type ChangelogVersion,
  parseReleaseBody,
  parseReleaseChangelog,
  visibleGroups,
} from './release-notes.ts'
import './release-notes-view.css'

/** The release notes. */
export function ReleaseNotes({ release }: { release: Release }) {
  const { tagName, body, platformUpdate } = release
  return (
    <div className="release-notes">
      <h3>{tagName}</h3>
      {platformUpdate ? <p>{body}</p> : <PublicNotes notes={body} />}
    </div>
  )
}

/** The notes of a public release: its embedded changelog, or else the items of its text. */
function PublicNotes({ notes }: { notes: string | null }) {
  const changelog = parseReleaseChangelog(notes)
  if (changelog) return <Changes version={changelog} />
  return (
    <ul>
      {parseReleaseBody(notes).map((point, index) => (
        <li key={index}>{point}</li>
      ))}
    </ul>
  )
}

function Changes({ version }: { version: ChangelogVersion }) {
  const texts = useAppLocalizations()
  return visibleGroups(version).map(({ type, entries }) => (
    <section key={type} data-type={type}>
      <h4>{titles[type] && texts[titles[type]]}</h4>
      <ul>
        {entries.map(({ text }, index) => (
          <li key={index}>{text}</li>
        ))}
      </ul>
    </section>
  ))
}

const titles = {
  breaking: 'changelogBreaking',
  feat: 'changelogFeatures',
  fix: 'changelogFixes',
  perf: 'changelogPerformance',
  revert: 'changelogReverts',
  unknown: null,
} as const satisfies Record<ChangelogType, unknown>
