/*
 * Builds the providers behind the commission, invitee and withdrawal lists. Each pairs the agent
 * method that loads one page with a function that gives an item's key, and `listOf` wraps the pair
 * in a `Paged` subclass. The visit string is never read: it only tells the lists of one opened
 * page from those of another.
 */
import { Paged } from '../../elements/paged.ts'
import type { PlatformAgentPage } from '../../platform/api.ts'
import { family, provide } from '../../state/container/provide.ts'
import { type PlatformAgent, platformAgentProvider } from '../agent.ts'
import type { PageRequest } from '../operations.ts'
import type {
  PlatformAgentCommissionStatus,
  PlatformAgentInviteeStatus,
} from '../records/ledger.ts'

// Each opened page has its own list for each filter, which is disposed with the page.

export const commissionsProvider = family(
  (_visit: string, status: PlatformAgentCommissionStatus | null) =>
    listOf(
      (agent, request) => agent.commissions({ ...request, status }),
      ({ id }) => id,
    ),
)

export const inviteesProvider = family(
  (_visit: string, status: PlatformAgentInviteeStatus | null) =>
    listOf(
      (agent, request) => agent.invitees({ ...request, status }),
      ({ key }) => key,
    ),
)

export const withdrawalsProvider = family((_visit: string) =>
  listOf(
    (agent, request) => agent.withdrawals(request),
    ({ id }) => id,
  ),
)

/**
 * The item type decides the provider type, so a page can take any of these lists together with a
 * matching row function.
 */
export type AgentListProvider<T> = ReturnType<typeof listOf<T>>

function listOf<T>(
  fetch: (agent: PlatformAgent, request: PageRequest) => Promise<PlatformAgentPage<T>>,
  keyOf: (item: T) => bigint | string,
) {
  class AgentList extends Paged<T> {
    #agent: PlatformAgent | undefined

    protected override fetch(page: number, signal: AbortSignal) {
      // Later pages are requested for the same account as the first.
      this.#agent ??= this.notifier(platformAgentProvider)
      // The bare `fetch` is the parameter of `listOf`, which hides the global function here; the
      // method of the same name is reached only through `this`.
      return fetch(this.#agent, { page, signal })
    }

    override keyOf(item: T) {
      return keyOf(item)
    }
  }
  return provide<Paged<T>>(AgentList, { keepAlive: false })
}
