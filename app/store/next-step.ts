import { canConnectProvider } from '../account/plan/active-plan.ts'
import {
  actionLabel,
  isActive,
  loadingLabel,
  simpleAccountProvider,
} from '../account/plan/presentation.ts'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { busy } from '../account/session/state.ts'
import { ensurePlatformLogin } from '../account/sign-in/gate.tsx'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { derive } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'
import type { AppLocalizations } from '../texts/app-localizations.ts'
import { openSimpleStore } from './open-store.tsx'

/** An action with its label. `run` is missing while the account is loading. */
export interface NextStep {
  readonly label: (texts: AppLocalizations) => string
  readonly run?: () => void
}

/** The next step for a person who wants a plan, or a better one. */
export const membershipStepProvider = derive(({ watch, read, notifier }): NextStep => {
  const account = watch(simpleAccountProvider)
  const label: NextStep['label'] = (texts) => actionLabel(account, texts)
  if (busy(account.state)) return { label }
  if (account.status === 'guest') return { label, run: () => signIn(read) }
  if (account.status === 'unavailable') return { label, run: () => refresh(notifier) }
  return { label, run: () => openSimpleStore({ read, notifier }) }
})

/** The next step for a person who can't connect. */
export const nextStepProvider = derive(({ watch, read, notifier }): NextStep => {
  const account = watch(simpleAccountProvider)
  if (busy(account.state) && !watch(canConnectProvider)) {
    return { label: (texts) => loadingLabel(account, texts) }
  }
  if (account.status === 'guest') {
    return { label: (texts) => texts.platformSignInToConnect, run: () => signIn(read) }
  }
  // With an active plan, the reason is that the lines are missing.
  if (isActive(account)) return { label: (texts) => texts.retry, run: () => refresh(notifier) }
  return watch(membershipStepProvider)
})

const signIn = (read: Access['read']) =>
  void ensurePlatformLogin({ read }, read(rootNavigatorProvider))

const refresh = (notifier: Access['notifier']) =>
  void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).refresh())
