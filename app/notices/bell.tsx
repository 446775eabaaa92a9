/*
 * Shows a bell button with a badge for the unread notices, and opens the list of notices when it
 * is pressed.
 */
import { useId } from 'react'
import { IconButton } from '../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformNotificationsProvider } from './feed.ts'
import { openPlatformNotifications } from './open.tsx'
import '../elements/text.css'
import './bell.css'

/** The app bar button that opens the notices and shows the number of unread ones. */
export function PlatformNotificationBell() {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const count = useProvider(platformNotificationsProvider, ({ unreadCount }) => unreadCount)
  // A generated id keeps the badges apart if several bells are on the page.
  const badgeId = useId()
  // The badge is hidden from screen readers as an element of its own, but is still read as the
  // description of the button. At 0 there is neither badge nor reference to it; 99 is shown as it
  // is, and 100 becomes "99+".
  return (
    <span className="notice-bell">
      <IconButton
        tooltip={texts.platformNotificationCenter}
        aria-describedby={count > 0 ? badgeId : undefined}
        onClick={() => openPlatformNotifications(navigator)}
      >
        <GlyphIcon glyph={AppGlyphs.bell} size={21} />
      </IconButton>
      {count > 0 && (
        <span id={badgeId} className="count" aria-hidden="true">
          {count > 99 ? '99+' : count}
        </span>
      )}
    </span>
  )
}
