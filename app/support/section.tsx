/*
 * Draws the support rows, both of which end in `showPlatformSupportPage`. The live chat opens
 * directly, for guests too, while the tickets go through the login action first.
 */
import type { ReactNode } from 'react'
import { useNavigator } from '../../kit/routes/route-context.ts'
import { useLoginAction } from '../account/sign-in/gate.tsx'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { SimpleSection } from '../elements/pages/section.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import { useContainer } from '../state/container/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { showPlatformSupportPage } from './show-support.tsx'

/** The rows that lead to the support, followed by the children. */
export function PlatformSupportSection({ children }: { children?: ReactNode }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const navigator = useNavigator()
  const runLoginAction = useLoginAction()
  // Handed over as a function, because the session is read as soon as the tickets are asked for.
  // Called before the sign-in, it would find none and end in the message that the request failed.
  const openTickets = () => showPlatformSupportPage(container, navigator, { tickets: true })
  return (
    <SimpleSection title={texts.platformSupport}>
      <ListItem.next
        leading={AppGlyphs.paperPlane}
        title={texts.platformLiveSupport}
        onTap={() => void showPlatformSupportPage(container, navigator)}
      />
      <ListItem.next
        leading={AppGlyphs.mail}
        title={texts.platformSupportTickets}
        onTap={() => void runLoginAction(openTickets)}
      />
      {children}
    </SimpleSection>
  )
}
