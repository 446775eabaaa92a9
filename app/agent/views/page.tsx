/*
 * Lays out the agents' pages and guards their content against a change of account. One guard
 * rebuilds the content for the session that is current, the other withdraws it as soon as the
 * session is no longer the one it was opened for. Both fall back to the same notice. The buttons
 * here open further pages through the navigator of the surrounding route.
 */
import { Fragment, type ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { sessionProvider } from '../../account/session/signed-in.ts'
import { useSameAccount } from '../../account/session/use-same-account.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimplePageBody, SimplePageFooter } from '../../elements/pages/page.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { showPlatformSupportPage } from '../../support/show-support.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import '../badge.css'
import './page.css'

/** A scrolling column above a fixed footer. */
export function AgentPageBody({
  footer,
  ...body
}: {
  /**
   * Without a footer, its whole area is left out.
   */
  footer?: ReactNode
  onlyText?: boolean
  children: ReactNode
}) {
  return (
    <div className="agent-page page-area">
      <SimplePageBody {...body} />
      {footer && <SimplePageFooter>{footer}</SimplePageFooter>}
    </div>
  )
}

/** Renders the content of a page anew for each session. */
export function ForEachAccount({ children }: { children: ReactNode }) {
  const session = useProvider(sessionProvider)
  // The session as the key makes React discard the old subtree and mount a new one, so typed text
  // and other local state of one session don't reach the next. Without the key, the components
  // would be reused.
  return session === null ? <SignInNotice /> : <Fragment key={session}>{children}</Fragment>
}

/** Hides the content of a page when the session changes, because it contains data of the former account. */
export function ForThisAccount({ children }: { children: ReactNode }) {
  // For pages about one particular record, remounting wouldn't help, since their props still hold
  // the former account's data.
  return useSameAccount() ? children : <SignInNotice />
}

function SignInNotice() {
  const texts = useAppLocalizations()
  // Under ForEachAccount the session is null here, so the text asks for a login. Under
  // ForThisAccount another session may have begun, and then the text says that the former one is
  // invalid.
  const isSignedIn = useProvider(sessionProvider) !== null
  return (
    <AgentPageBody>
      <InlineMessage
        level="error"
        message={isSignedIn ? texts.platformSessionInvalid : texts.agentLoginRequired}
      />
    </AgentPageBody>
  )
}

/** A button in the app bar that opens another page. */
export function AgentHeaderAction({ label, page }: { label: string; page: ReactNode }) {
  const navigator = useNavigator()
  // The page element is created by the caller, but its components first render once the navigator
  // shows it.
  return <TextButton onClick={() => void navigator.push(() => page)}>{label}</TextButton>
}

export function AgentSupportButton({ primary = false }) {
  const container = useContainer()
  const navigator = useNavigator()
  return (
    <SimpleActionButton
      label={useAppLocalizations().agentContactSupport}
      glyph={AppGlyphs.paperPlane}
      primary={primary}
      onPressed={() => void showPlatformSupportPage(container, navigator)}
    />
  )
}
