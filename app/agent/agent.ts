import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import type { PlatformApi } from '../platform/api.ts'
import { PlatformApiException } from '../platform/api-exception.ts'
import { Notifier } from '../state/container/notifier.ts'
import { derive, provide } from '../state/container/provide.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { reportFailure } from '../texts/report-failure.ts'
import {
  type AgentApplication,
  agentApply,
  agentChangeDomain,
  agentCommissions,
  agentInvitees,
  agentOverview,
  agentSlugCheck,
  agentWithdraw,
  agentWithdrawals,
  type PageRequest,
} from './operations.ts'
import type {
  PlatformAgentCommissionStatus,
  PlatformAgentInviteeStatus,
  PlatformAgentWithdrawal,
} from './records/ledger.ts'
import { isAgent, type PlatformAgentOverview } from './records/overview.ts'

export interface PlatformAgentState {
  /** The last overview that was loaded. It stays while a newer one is loading, and if that fails. */
  readonly overview: PlatformAgentOverview | null
  readonly loading: boolean
  /** Why the last load has failed. */
  readonly error: string | null
  /** The state of a withdrawal until the balance includes it. Meanwhile, no other is allowed. */
  readonly withdrawal: 'sending' | 'sent' | null
}

/**
 * The person's data in the agent programme, and its API operations. Each session has its own notifier, so that a late
 * answer can't reach the next account.
 */
export class PlatformAgent extends Notifier<PlatformAgentState> {
  #session: string | null = null
  readonly #load = new SharedTask<void>()

  protected override build(): PlatformAgentState {
    this.#session = this.watch(sessionProvider)
    this.onDispose(() => this.#load.drop())
    queueMicrotask(() => void this.refresh())
    return { overview: null, loading: false, error: null, withdrawal: null }
  }

  /** Loads the overview. Concurrent callers share one request. Never throws. */
  async refresh(): Promise<void> {
    if (this.#session === null || !this.mounted) return
    await this.#load.run((signal) => this.#ask(signal))
  }

  checkSlug(slug: string, signal: AbortSignal) {
    return this.#call((api, session) => agentSlugCheck(api, session, slug, signal))
  }

  async apply(application: AgentApplication): Promise<void> {
    this.#replace(await this.#call((api, session) => agentApply(api, session, application)))
  }

  async changeDomain(slug: string): Promise<void> {
    this.#replace(await this.#call((api, session) => agentChangeDomain(api, session, slug)))
  }

  /** Requests a withdrawal, without any retry. Afterwards, even after a failure, the balance is loaded again. */
  async withdraw(address: string, amount: bigint): Promise<PlatformAgentWithdrawal> {
    let withdrawal: PlatformAgentState['withdrawal'] = 'sent'
    this.change({ withdrawal: 'sending' })
    try {
      return await this.#call((api, session) => agentWithdraw(api, session, address, amount))
    } catch (failure) {
      if (isRefusal(failure)) withdrawal = null
      throw failure
    } finally {
      // A load that has started earlier may return the former balance.
      this.#load.drop()
      this.change({ withdrawal })
      void this.refresh()
    }
  }

  commissions(request: PageRequest<PlatformAgentCommissionStatus>) {
    return this.#call((api, session) => agentCommissions(api, session, request))
  }

  invitees(request: PageRequest<PlatformAgentInviteeStatus>) {
    return this.#call((api, session) => agentInvitees(api, session, request))
  }

  withdrawals(request: PageRequest) {
    return this.#call((api, session) => agentWithdrawals(api, session, request))
  }

  async #call<T>(call: (api: PlatformApi, session: string) => Promise<T>): Promise<T> {
    const session = this.#session
    if (session === null || !this.mounted) {
      throw new PlatformApiException(currentAppLocalizations.value.agentLoginRequired)
    }
    return await this.notifier(platformAccountProvider).ask(session, call)
  }

  async #ask(signal: AbortSignal): Promise<void> {
    this.change({ loading: true, error: null })
    try {
      const overview = await this.#call((api, session) => agentOverview(api, session, signal))
      if (!signal.aborted) this.#replace(overview)
    } catch (failure) {
      if (signal.aborted) return
      this.change({ loading: false, error: reportFailure('Loading the agent overview', failure) })
    }
  }

  #replace(overview: PlatformAgentOverview): void {
    const withdrawal = this.state.withdrawal === 'sending' ? 'sending' : null
    this.#load.drop()
    this.state = { overview, loading: false, error: null, withdrawal }
  }
}

/** Whether the service has refused the request. After any other failure, it may have been carried out. */
export const isRefusal = (failure: unknown): boolean =>
  failure instanceof PlatformApiException && Math.floor((failure.statusCode ?? 0) / 100) === 4

export const platformAgentProvider = provide(PlatformAgent)

/** Whether the person is an agent, who earns commission instead of invitation rewards. */
export const isAgentProvider = derive(({ watch }) => {
  const { overview } = watch(platformAgentProvider)
  return overview !== null && isAgent(overview)
})
