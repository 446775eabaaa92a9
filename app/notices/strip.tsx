/*
 * Picks one item from the notice feed and shows its title as a button that opens it. The choice
 * depends on the source and on `newestFirst`, not on whether the item was read; that only changes
 * how the card is marked.
 */
import { Card } from '../../kit/controls/card.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../kit/glyphs/glyphs.ts'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformNotificationsProvider } from './feed.ts'
import { newestFirst } from './item.ts'
import { readNotice } from './open.tsx'
import '../elements/text.css'
import './strip.css'

/** The newest announcement on one line. Its place is kept free for it, so that nothing moves away under a pointer. */
export function PlatformNoticeStrip() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  // `filter` makes a new array, so `sort` doesn't reorder the feed's own `items`. Without an
  // announcement, `[0]` gives undefined.
  const item = useProvider(
    platformNotificationsProvider,
    ({ items }) => items.filter(({ source }) => source === 'notice').sort(newestFirst)[0],
  )
  // The empty element has the same class as the card, which lets the style sheet keep the place
  // for both.
  if (!item) return <div className="notice-strip" />
  return (
    <Card
      className="notice-strip"
      data-unread={!item.read}
      button={{ 'aria-description': item.read ? undefined : texts.platformNotificationUnread }}
      onPressed={() => readNotice(container, navigator, item.id)}
    >
      <GlyphIcon glyph={AppGlyphs.megaphone} size={17} />
      <span className="title">{item.title}</span>
      <GlyphIcon glyph={Glyphs.chevron} size={14} />
    </Card>
  )
}
