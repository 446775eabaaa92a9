/*
 * Works out the one step to offer somebody who can't connect, as a label and perhaps an action. An
 * account that is being read yields a label only, a guest is led to sign in, and for anybody else
 * the account is refreshed. Labels are functions of the texts, so the provider doesn't have to
 * watch the language.
 */
import { canConnectProvider } from '../account/plan/active-plan.ts'
import { loadingLabel, simpleAccountProvider } from '../account/plan/presentation.ts'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { busy } from '../account/session/state.ts'
import { ensurePlatformLogin } from '../account/sign-in/gate.tsx'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { derive } from '../state/container/provide.ts'
import type { AppLocalizations } from '../texts/app-localizations.ts'

/** What there is to do for somebody who can't connect. There is nothing to `run` while the account is still being read. */
export interface NextStep {
  readonly label: (texts: AppLocalizations) => string
  readonly run?: () => void
}

export const nextStepProvider = derive(({ watch, read, notifier }): NextStep => {
  const account = watch(simpleAccountProvider)
  // This comes before the look at the status, so a guest whose account is still being read sees
  // the loading label and can't start a sign-in.
  if (busy(account.state) && !watch(canConnectProvider)) {
    return { label: (texts) => loadingLabel(account, texts) }
  }
  if (account.status === 'guest') {
    const signIn = () => void ensurePlatformLogin({ read }, read(rootNavigatorProvider))
    return { label: (texts) => texts.platformSignInToConnect, run: signIn }
  }
  // One refresh serves both remaining cases: the label reads as a retry for 'unavailable', and as
  // updating the subscription for any other status.
  return {
    label: (texts) =>
      account.status === 'unavailable' ? texts.retry : texts.platformUpdateSubscription,
    run: () =>
      void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).refresh()),
  }
})
