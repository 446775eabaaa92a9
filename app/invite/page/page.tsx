/*
 * Shows the invite page and opens the rules, the poster and the list of friends from it.
 * `InvitePage` refreshes the shared overview on each visit and then chooses: an enabled overview
 * gets the content, anything else a notice with the reason. `useInvitePages` turns the overview
 * into the functions that open the further pages, for both the action in the title bar and the
 * content. The session decides which notice is shown, and whether a confirmed rules sheet may
 * still lead to the poster.
 */
import { useEffect } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import { sessionProvider } from '../../account/session/signed-in.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { SimplePageBody, SimplePageFooter } from '../../elements/pages/page.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformInviteProvider } from '../invite.ts'
import { InviteRecordsPage } from '../list/page.tsx'
import { copyInviteText } from '../pieces.tsx'
import { InvitePosterPage } from '../poster/page.tsx'
import type { PlatformInviteOverview } from '../records.ts'
import { CodeCard, InviteHero, StatsCard, StepsCard } from './cards.tsx'
import { RewardsCard } from './rewards-card.tsx'
import { showInviteRules } from './rules-sheet.tsx'
import './page.css'

/** The invite page, with the person's code and link, the possible rewards and the statistics. */
export function InvitePage() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // Selecting the overview alone keeps the page from rendering again when only the error changes.
  // The notice reads the error itself.
  const overview = useProvider(platformInviteProvider, (state) => state.overview)
  // Each visit asks for newer figures, while the overview already loaded stays visible. On a first
  // visit the notifier also starts a load of its own, and the two calls share one request if they
  // overlap.
  useEffect(() => void notifier(platformInviteProvider).refresh(), [notifier])
  return (
    <Scaffold
      title={texts.inviteFriends}
      extraActions={overview?.enabled ? [<RulesAction key="rules" overview={overview} />] : []}
    >
      <div className="invite invite-page page-area">
        {overview?.enabled ? <InviteContent overview={overview} /> : <InviteNotice />}
      </div>
    </Scaffold>
  )
}

/**
 * A component of its own because the hook needs an overview, and the page can't call a hook only
 * when there is one.
 */
function RulesAction({ overview }: { overview: PlatformInviteOverview }) {
  const { openRules } = useInvitePages(overview)
  return <TextButton onClick={openRules}>{useAppLocalizations().inviteRules}</TextButton>
}

/**
 * Rendered only with an enabled overview, so nothing here has to handle a missing one. The link
 * can still be empty, and then both buttons in the footer are disabled.
 */
function InviteContent({ overview }: { overview: PlatformInviteOverview }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const { openRules, openPoster, openRecords } = useInvitePages(overview)
  const { link, stats } = overview
  return (
    <>
      <SimplePageBody>
        <InviteHero />
        <RewardsCard overview={overview} onRules={openRules} />
        <CodeCard overview={overview} />
        <StatsCard stats={stats} onRecords={openRecords} />
        <StepsCard />
      </SimplePageBody>
      <SimplePageFooter>
        <SimpleActionButton
          label={texts.inviteCopyLink}
          glyph={AppGlyphs.link}
          onPressed={link ? () => void copyInviteText(container, link) : undefined}
        />
        <SimpleActionButton
          primary
          label={texts.inviteMakePoster}
          glyph={AppGlyphs.qrCode}
          onPressed={openPoster}
        />
      </SimplePageFooter>
    </>
  )
}

/** Explains why there is no overview, or shows that it is loading. */
function InviteNotice() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { overview, error } = useProvider(platformInviteProvider)
  const isSignedIn = useProvider(sessionProvider) !== null
  // The order matters. Without a session, the request to sign in comes before anything else. An
  // overview that gets here isn't enabled, so invitations are unavailable. Otherwise the error is
  // the reason, and if that is null too, the first load is still running and the page waits.
  const reason = !isSignedIn ? texts.agentLoginRequired : overview ? texts.inviteUnavailable : error
  return (
    <div className="notice">
      {reason === null ? <Waiting /> : <p ref={announced}>{reason}</p>}
      {!overview && error !== null && (
        <TextButton onClick={() => void notifier(platformInviteProvider).refresh()}>
          {texts.retry}
        </TextButton>
      )}
    </div>
  )
}

/** Functions that open the further pages. These keep the overview with which they were opened. */
function useInvitePages(overview: PlatformInviteOverview) {
  // `read` takes the session at the moment of the call, without subscribing. The comparison below
  // depends on that, as a value from rendering could be out of date.
  const { read } = useContainer()
  const { route } = useRoute()
  const { navigator } = route
  // A poster needs the link for its QR code.
  const openPoster = overview.link
    ? () => void navigator.push(() => <InvitePosterPage overview={overview} />)
    : undefined
  const showRules = async () => {
    // Remembered before the sheet opens, because the person may sign out or change the account
    // while it is shown.
    const session = read(sessionProvider)
    const isConfirmed = await showInviteRules(navigator, overview)
    // The poster follows only a confirmation, from a page that isn't being left, and in the same
    // session. Otherwise it would open over another page, or show the former account's code.
    // Without a link, nothing opens.
    if (isConfirmed && !route.isLeaving && session === read(sessionProvider)) openPoster?.()
  }
  return {
    openPoster,
    openRules: () => void showRules(),
    // Hands over the figures and the way to the poster. If `openPoster` is undefined, the
    // reminder's button in the list is disabled as well.
    openRecords: () =>
      void navigator.push(() => (
        <InviteRecordsPage
          stats={overview.stats}
          giftDays={overview.inviteeBonusDays}
          onPoster={openPoster}
        />
      )),
  }
}
