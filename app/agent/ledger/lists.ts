import { Paged } from '../../elements/paged.ts'
import type { PlatformAgentPage } from '../../platform/api.ts'
import { family, provide } from '../../state/container/provide.ts'
import { type PlatformAgent, platformAgentProvider } from '../agent.ts'
import type { PageWish } from '../operations.ts'
import type {
  PlatformAgentCommissionStatus,
  PlatformAgentInviteeStatus,
} from '../records/ledger.ts'

// Each visit of a page, and each filter there, has a list of its own, which goes with it.

export const commissionsProvider = family(
  (_visit: string, status: PlatformAgentCommissionStatus | null) =>
    listOf(
      (agent, wish) => agent.commissions({ ...wish, status }),
      ({ id }) => id,
    ),
)

export const inviteesProvider = family(
  (_visit: string, status: PlatformAgentInviteeStatus | null) =>
    listOf(
      (agent, wish) => agent.invitees({ ...wish, status }),
      ({ key }) => key,
    ),
)

export const withdrawalsProvider = family((_visit: string) =>
  listOf(
    (agent, wish) => agent.withdrawals(wish),
    ({ id }) => id,
  ),
)

export type AgentListProvider<T> = ReturnType<typeof listOf<T>>

function listOf<T>(
  fetch: (agent: PlatformAgent, wish: PageWish) => Promise<PlatformAgentPage<T>>,
  keyOf: (item: T) => bigint | string,
) {
  class AgentList extends Paged<T> {
    #agent: PlatformAgent | undefined

    protected override fetch(page: number, signal: AbortSignal) {
      // All pages are of one account.
      this.#agent ??= this.notifier(platformAgentProvider)
      return fetch(this.#agent, { page, signal })
    }

    override keyOf(item: T) {
      return keyOf(item)
    }
  }
  return provide<Paged<T>>(AgentList, { keepAlive: false })
}
