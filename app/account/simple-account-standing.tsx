/*
 * Turns the watched account into an answer object. Its flag and expression are computed at once,
 * its texts are functions that get the localizations later, and its remedy is one of three cases:
 * a pending account gets a label without `run`, a guest gets the sign-in page, and the rest get a
 * refresh.
 */
import type { AccountStanding } from '../connection/account-answers.ts'
import { rootNavigatorProvider } from '../elements/root-navigator.ts'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { derive } from '../state/provide.ts'
import { canConnectProvider } from './active-plan.ts'
import { platformAccountProvider } from './platform-account.ts'
import { busy } from './platform-account-state.ts'
import { PlatformLoginPage } from './platform-login-page.tsx'
import {
  connectionLabel,
  isActive,
  loadingLabel,
  mascotExpression,
  simpleAccountProvider,
  summary,
} from './simple-account.ts'

/** What the account answers to the Connect tab. */
export const simpleAccountStandingProvider = derive(
  ({ watch, read, notifier }): AccountStanding => {
    const account = watch(simpleAccountProvider)
    // A busy account that can already connect doesn't count as pending, so it keeps a remedy that
    // can be run. `canConnectProvider` is watched only while the account is busy.
    const isPending = busy(account.state) && !watch(canConnectProvider)
    const signIn = () => void read(rootNavigatorProvider).push(() => <PlatformLoginPage />)
    const refresh = () =>
      void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).refresh())
    return {
      isActive: isActive(account),
      expression: mascotExpression(account),
      label: (texts) => connectionLabel(account, texts),
      summary: (texts) => summary(account, texts),
      remedy: isPending
        ? { label: (texts) => loadingLabel(account, texts) }
        : account.status === 'guest'
          ? { label: (texts) => texts.platformSignInToConnect, run: signIn }
          : {
              label: (texts) =>
                account.status === 'unavailable' ? texts.retry : texts.platformUpdateSubscription,
              run: refresh,
            },
    }
  },
)
