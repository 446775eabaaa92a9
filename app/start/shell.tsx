/*
 * Draws the start screen from the app's state: core status, account, connection control, profiles
 * and logs. The lists and the status read their providers themselves, so `Shell` passes them
 * nothing. Choosing a profile writes its id to `currentProfileIdProvider`, and each
 * `ProfileChoice` reads the same provider to tell whether it is the current one, so the radio
 * buttons follow the state and keep none of their own.
 */
import { type ReactNode, useId } from 'react'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { AccountCard } from '../account/account-card.tsx'
import { ConnectControl } from '../connection/connect-control.tsx'
import type { Log } from '../core/log.ts'
import { type Profile, realLabel } from '../profiles/profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { logsProvider } from '../state/logs.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { getLastUpdateTimeDesc } from '../texts/last-update-time.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import './shell.css'

/** The app while it has no pages yet: what it knows, at a glance. */
export function Shell() {
  const texts = useAppLocalizations()
  return (
    <div className="surface shell">
      <header>
        <h1>{texts.brandName}</h1>
        <CoreStatusLabel />
      </header>
      <main>
        <AccountCard />
        <ConnectControl />
        <Card title={texts.profiles}>
          <ProfileList />
        </Card>
        <Card title={texts.logs}>
          <LogList />
        </Card>
      </main>
    </div>
  )
}

function Card({ title, children }: { title: string; children: ReactNode }) {
  // Ties the section to its heading, so that assistive technology names it by the title; `useId`
  // keeps the ids of several cards apart.
  const heading = useId()
  return (
    <section aria-labelledby={heading}>
      <h2 id={heading}>{title}</h2>
      {children}
    </section>
  )
}

function CoreStatusLabel() {
  const texts = useAppLocalizations()
  const status = useProvider(coreStatusProvider)
  // The status is also the key of its text, so each status needs a text of the same name.
  return (
    <p className="core-status" data-status={status} role="status">
      {texts.proxyCore} <b>{texts[status]}</b>
    </p>
  )
}

function ProfileList() {
  const texts = useAppLocalizations()
  const profiles = useProvider(profilesProvider)
  if (profiles.length === 0) return <p className="nothing">{texts.noData}</p>
  return (
    <ul className="profiles">
      {profiles.map((profile) => (
        <li key={`${profile.id}`}>
          <ProfileChoice profile={profile} />
        </li>
      ))}
    </ul>
  )
}

function ProfileChoice({ profile }: { profile: Profile }) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // The selector narrows the id down to a yes or no for this one profile.
  const isCurrent = useProvider(currentProfileIdProvider, (id) => id === profile.id)
  const { lastUpdateDate } = profile
  return (
    <label className="focus-ring">
      <input
        type="radio"
        name="profile"
        checked={isCurrent}
        onChange={() => notifier(currentProfileIdProvider).set(profile.id)}
      />
      <span>{realLabel(profile)}</span>
      {lastUpdateDate && <small>{getLastUpdateTimeDesc(lastUpdateDate, texts)}</small>}
      <GlyphIcon glyph={Glyphs.check} size={20} />
    </label>
  )
}

/** As many lines as anybody reads here, the latest first. */
const shownLines = 200

function LogList() {
  const texts = useAppLocalizations()
  const logs = useProvider(logsProvider)
  const { list } = logs
  if (list.length === 0) return <p className="nothing">{texts.noData}</p>
  // Keys count from the start of the list: of 250 lines, the latest has key 250 and the oldest
  // shown has 51. While the list grows, a line thus keeps its key although its index moves.
  return (
    <ol className="logs" reversed>
      {list
        .slice(-shownLines)
        .reverse()
        .map((log, index) => (
          <LogLine key={list.length - index} log={log} />
        ))}
    </ol>
  )
}

function LogLine({ log: { logLevel, dateTime, payload } }: { log: Log }) {
  // The last eight characters are as long as a time such as 12:34:56. `replace` with a string
  // takes out only the first `[APP] `.
  return (
    <li data-level={logLevel}>
      <time>{dateTime.slice(-8)}</time>
      <span>{payload.replace('[APP] ', '')}</span>
    </li>
  )
}
