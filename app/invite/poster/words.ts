import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import type { PlatformInviteOverview } from '../records.ts'

/** The texts on the poster, from top to bottom. */
export function posterWords(texts: AppLocalizations, overview: PlatformInviteOverview) {
  const { code, link, inviteeBonusDays: gift } = overview
  return {
    brand: 'Torvane VPN',
    headline:
      gift < 1
        ? texts.invitePosterHeadlinePlain
        : texts.invitePosterHeadline(inviteDuration(texts, gift)),
    subtitle: texts.invitePosterSubtitle,
    scan: texts.invitePosterScan,
    code,
    shortLink: shortLink(link),
  }
}

export type PosterWords = ReturnType<typeof posterWords>

/** The message that is shared together with the poster. */
export function inviteShareText(texts: AppLocalizations, overview: PlatformInviteOverview): string {
  const { code, link, inviteeBonusDays: gift } = overview
  return gift < 1
    ? texts.inviteShareTextPlain(code, link)
    : texts.inviteShareText(code, inviteDuration(texts, gift), link)
}

function shortLink(link: string): string {
  const address = URL.parse(link)
  if (!address?.hostname) return link
  return address.hostname + (address.pathname === '/' ? '' : address.pathname)
}
