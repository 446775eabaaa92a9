/*
 * Answers the lines' questions about the account by overriding two providers: one gives the
 * service's lines by name, the other the plan's status and a way to refresh it. Both watch their
 * sources, so a new list or a change of the account gives new answers.
 */
import { taskRunnerProvider } from '../elements/task-runner.ts'
import {
  type LineCatalog,
  type LinePlan,
  lineCatalogProvider,
  linePlanProvider,
} from '../lines/account-answers.ts'
import { renews, showsTag } from '../platform/line-catalog.ts'
import { override } from '../state/container.ts'
import { derive } from '../state/provide.ts'
import { platformAccountProvider } from './platform-account.ts'
import { busy } from './platform-account-state.ts'
import { platformLinesProvider } from './platform-lines.ts'
import { isActive, simpleAccountProvider } from './simple-account.ts'

/** What the account answers to the lines. */
export const lineAnswers = [
  override(
    lineCatalogProvider,
    derive(({ watch }): LineCatalog => {
      const catalog = watch(platformLinesProvider)
      if (!catalog) return { lines: new Map(), renews: false }
      const lines = catalog.lines.map((line) => ({ ...line, showsTag: showsTag(catalog, line) }))
      // Of two lines with the same name, the map keeps the later one.
      return { lines: new Map(lines.map((line) => [line.name, line])), renews: renews(catalog) }
    }),
  ),
  override(
    linePlanProvider,
    derive(({ watch, notifier }): LinePlan => {
      const account = watch(simpleAccountProvider)
      // Looks up the notifiers only when it is called, and drops the promise, so a caller can't
      // wait for the refresh. Without a session, the plan has null in its place.
      const update = () =>
        void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).refresh())
      return {
        isActive: isActive(account),
        isFree: account.status === 'free',
        isLoading: account.status === 'loading',
        isUpdating: busy(account.state),
        update: account.state.session === null ? null : update,
      }
    }),
  ),
]
