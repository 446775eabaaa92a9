/*
 * Fills the place of a plan or a list of lines when the account has nothing to show there. It
 * reads the account itself, picks a title and a caption from its status, and offers the next step
 * where there is one. While the account is loading, the sync progress takes its place.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import {
  badge,
  isActive,
  linesTitle,
  mascotExpression,
  simpleAccountProvider,
  summary,
} from '../../account/plan/presentation.ts'
import { error } from '../../account/session/state.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PlatformSyncProgress } from './sync-progress.tsx'
import '../../elements/text.css'
import './empty-state.css'

interface EmptyStateProps {
  /** Whether the title asks to sign in, instead of explaining why there are no lines. */
  signInPrompt?: boolean
  /**
   * Shows the mascot, labelled with the badge's text, instead of the small icon.
   */
  showMascot?: boolean
}

/** Explains what the account lacks, with a button for the next step. */
export function SimpleAccountEmptyState({ signInPrompt, showMascot }: EmptyStateProps) {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  if (account.status === 'loading') return <PlatformSyncProgress />
  // An active plan can still be without lines. The person can't do anything about that, so this
  // case has its own texts and no button.
  const lacksOnlyLines = isActive(account)
  const title = lacksOnlyLines ? texts.simpleNoAvailableLine : linesTitle(account, texts)
  const reason = lacksOnlyLines ? texts.simpleLinesSyncNotice : summary(account, texts)
  // An error takes precedence over the usual reason. A caption with the same text as `title` is
  // left out below.
  const caption = error(account.state, texts) ?? reason
  return (
    <div className="simple-account-empty-state">
      {showMascot ? (
        <PebboMascot
          state="idle"
          expression={mascotExpression(account)}
          size="132px"
          label={badge(account, texts)}
        />
      ) : (
        <span className="tile">
          <GlyphIcon
            glyph={account.status === 'guest' ? AppGlyphs.person : AppGlyphs.globe}
            size={20}
          />
        </span>
      )}
      <h2>{signInPrompt ? texts.simpleLoginPebbo : title}</h2>
      {caption !== title && <p>{caption}</p>}
      {!lacksOnlyLines && <PlatformMembershipAction />}
    </div>
  )
}
