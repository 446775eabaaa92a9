/*
 * Shows a sign-out button while a session exists. A click hands the logout and its announcement to
 * the shared task runner as one task, so a logout that throws is never announced as done.
 */
import { FilledButton } from '../../../kit/controls/button.tsx'
import { announce } from '../../../kit/status/live-region.tsx'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAccountProvider, sessionProvider } from '../session/signed-in.ts'
import './logout-button.css'

/** Renders nothing while nobody is signed in. */
export function PlatformLogoutButton() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const isSignedIn = useProvider(sessionProvider) !== null
  const signOut = () =>
    notifier(taskRunnerProvider).safeRun(async () => {
      await notifier(platformAccountProvider).logout()
      announce(texts.simpleSignedOut)
    })
  // The hooks above must run in the same order on every render, so this return can't move up
  // before them.
  if (!isSignedIn) return null
  return (
    <FilledButton className="platform-logout-button" onClick={() => void signOut()}>
      {texts.platformLogout}
    </FilledButton>
  )
}
