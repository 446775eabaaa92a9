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
  type PageWish,
} from './operations.ts'
import type {
  PlatformAgentCommissionStatus,
  PlatformAgentInviteeStatus,
  PlatformAgentWithdrawal,
} from './records/ledger.ts'
import { isAgent, type PlatformAgentOverview } from './records/overview.ts'

export interface PlatformAgentState {
  /** The last that has come. It stays while another is loaded, and when that fails. */
  readonly overview: PlatformAgentOverview | null
  readonly loading: boolean
  /** Why the last load has failed. */
  readonly error: string | null
  /** A withdrawal is on its way, or has been sent and the balance does not tell of it yet. No other may follow. */
  readonly withdrawal: 'sending' | 'sent' | null
}

/**
 * The person's place in the agent programme, and the only way to ask the service about it. Each session has a notifier of
 * its own, so that no late answer reaches the next account.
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

  /** Whoever asks meanwhile shares the answer. Never fails. */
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

  /** Is sent once. However it ends, the balance is loaded anew. */
  async withdraw(address: string, amount: bigint): Promise<PlatformAgentWithdrawal> {
    let withdrawal: PlatformAgentState['withdrawal'] = 'sent'
    this.change({ withdrawal: 'sending' })
    try {
      return await this.#call((api, session) => agentWithdraw(api, session, address, amount))
    } catch (failure) {
      if (isRefusal(failure)) withdrawal = null
      throw failure
    } finally {
      // A load that began earlier may bring the former balance.
      this.#load.drop()
      this.change({ withdrawal })
      void this.refresh()
    }
  }

  commissions(wish: PageWish<PlatformAgentCommissionStatus>) {
    return this.#call((api, session) => agentCommissions(api, session, wish))
  }

  invitees(wish: PageWish<PlatformAgentInviteeStatus>) {
    return this.#call((api, session) => agentInvitees(api, session, wish))
  }

  withdrawals(wish: PageWish) {
    return this.#call((api, session) => agentWithdrawals(api, session, wish))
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

/** Whether the service has said no. After any other failure, it may have done what it was asked. */
export const isRefusal = (failure: unknown): boolean =>
  failure instanceof PlatformApiException && Math.floor((failure.statusCode ?? 0) / 100) === 4

export const platformAgentProvider = provide(PlatformAgent)

/** An agent's friends earn commission in place of the rewards of an invitation. */
export const isAgentProvider = derive(({ watch }) => {
  const { overview } = watch(platformAgentProvider)
  return overview !== null && isAgent(overview)
})
