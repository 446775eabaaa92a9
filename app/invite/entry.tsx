/*
 * Leads to the invite page from the list row and from the banner. Both go through
 * `openInvitePage`, so the sign-in check lives in one place, and the page is pushed from the
 * callback given to it.
 */
import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { runPlatformLoginAction } from '../account/sign-in/gate.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import type { Access } from '../state/container/scope.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformInviteProvider } from './invite.ts'
import { InviteTag } from './tag.tsx'

/**
 * The page's code is loaded separately, which keeps it out of the modules that only need the row
 * or the function.
 */
const InvitePage = lazyPage(async () => (await import('./page/page.tsx')).InvitePage)

/** Opens the invite page. Guests have to sign in first. */
export const openInvitePage = (access: Pick<Access, 'read'>, navigator: BaseNavigator) =>
  runPlatformLoginAction(access, navigator, () => navigator.push(() => <InvitePage />))

/** The list row that opens the invite page. It is hidden when the service has disabled invitations. */
export function InviteEntry() {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  // A missing overview counts as enabled, so the row doesn't pop in after loading; it disappears
  // only on an explicit "disabled".
  if (!useProvider(platformInviteProvider, ({ overview }) => overview?.enabled ?? true)) return null
  return (
    <ListItem.next
      leading={AppGlyphs.gift}
      title={texts.inviteFriends}
      trailing={<InviteTag label={texts.inviteEntryBadge} />}
      onTap={() => void openInvitePage(container, navigator)}
    />
  )
}
