/*
 * Advertises the invitation reward and leads to the invite page. The offer comes from the
 * service's overview, and whether the banner was closed is kept in the app's settings. Pressing
 * the card or its button runs the same `open`, which takes guests through sign-in first.
 */
import { Card } from '../../kit/controls/card.tsx'
import { IconButton } from '../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { SimpleActionButton } from '../elements/action-button.tsx'
import { WavingPebbo } from '../elements/mascot/pebbo.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appSettingProvider } from '../state/settings.ts'
import { planPeriodInviteLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { inviteDuration } from './duration.ts'
import { openInvitePage } from './entry.tsx'
import { platformInviteProvider } from './invite.ts'
import { topRule } from './records.ts'
import './banner.css'

/** A banner with the best invitation reward. The person can close it permanently. */
export function InviteBanner() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  const overview = useProvider(platformInviteProvider, (state) => state.overview)
  const isDismissed = useProvider(appSettingProvider, (setting) => setting.inviteBannerDismissed)
  // Stays hidden until the overview has arrived, unlike the row in `InviteEntry`, which is visible
  // meanwhile. The hooks have to stay above this return, as React needs them in the same order on
  // each render.
  if (!overview?.enabled || isDismissed) return null

  const best = topRule(overview)
  // With a best rule the offer names its plan period and reward, so 60 days read as 2 months and
  // 45 as days. Without one, a general sentence is used.
  const offer = best
    ? texts.inviteBannerSubtitle(
        planPeriodInviteLabel(best.period, texts),
        inviteDuration(texts, best.days),
      )
    : texts.inviteHeroSubtitle
  const open = () => void openInvitePage(container, navigator)
  // The banner watches this setting, so updating it also removes the banner from the screen.
  const dismiss = () =>
    container
      .notifier(appSettingProvider)
      .update((setting) => ({ ...setting, inviteBannerDismissed: true }))
  return (
    <Card
      className="invite-banner"
      radius={28}
      onPressed={open}
      button={{ 'aria-label': texts.inviteBannerTitle, 'aria-description': offer }}
    >
      <div>
        <WavingPebbo />
        <div className="offer">
          <div>
            <strong>{texts.inviteBannerTitle}</strong>
            <p className="two-lines">{offer}</p>
          </div>
          <SimpleActionButton primary label={texts.inviteBannerAction} onPressed={open} />
        </div>
        <IconButton tooltip={texts.close} onClick={dismiss}>
          <GlyphIcon glyph={Glyphs.close} size={16} />
        </IconButton>
      </div>
    </Card>
  )
}
