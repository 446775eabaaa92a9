/*
 * Defines the agent requests to the platform API, each tying a path to the record that reads its
 * response. Functions for single results pass the record's `fromJson` to `request`, while those
 * for lists pass the record itself and a page number to `requestPage`. They keep no state: the
 * caller supplies the API and the session each time.
 */
import type { PlatformApi } from '../platform/api.ts'
import {
  PlatformAgentCommission,
  type PlatformAgentCommissionStatus,
  PlatformAgentInvitee,
  type PlatformAgentInviteeStatus,
  PlatformAgentWithdrawal,
} from './records/ledger.ts'
import { PlatformAgentOverview } from './records/overview.ts'
import { PlatformAgentSlugCheck } from './records/slug.ts'

export interface AgentApplication {
  readonly slug: string
  readonly contact: string
  /** The channels on which the applicant will promote the service. */
  readonly channelNote: string
}

/** The parameters to request one page of a list, optionally filtered by status. */
export interface PageRequest<Status = never> {
  readonly page: number
  /**
   * With the default `never`, only null or undefined fits here, so a request for a list without
   * filters can't carry a status.
   */
  readonly status?: Status | null
  readonly signal?: AbortSignal
}

export const agentOverview = (api: PlatformApi, session: string, signal?: AbortSignal) =>
  api.request('user/agent/overview', PlatformAgentOverview.fromJson, { session, signal })

export const agentSlugCheck = (
  api: PlatformApi,
  session: string,
  slug: string,
  signal?: AbortSignal,
) =>
  api.request('user/agent/slug/check', PlatformAgentSlugCheck.fromJson, {
    session,
    signal,
    query: { slug },
  })

/**
 * Returns a whole overview, as a change of domain does, so the caller gets the agent's new state
 * without a second request. The requests that send `data` take no abort signal.
 */
export const agentApply = (
  api: PlatformApi,
  session: string,
  { slug, contact, channelNote }: AgentApplication,
) =>
  api.request('user/agent/apply', PlatformAgentOverview.fromJson, {
    session,
    data: { slug, contact, channel_note: channelNote },
  })

export const agentChangeDomain = (api: PlatformApi, session: string, slug: string) =>
  api.request('user/agent/domain/change', PlatformAgentOverview.fromJson, {
    session,
    data: { slug },
  })

/**
 * Returns the record of the withdrawal and not an overview, so the new balance isn't part of the
 * result.
 */
export const agentWithdraw = (api: PlatformApi, session: string, address: string, amount: bigint) =>
  api.request('user/agent/withdraw', PlatformAgentWithdrawal.fromJson, {
    session,
    data: { amount, address },
  })

/**
 * A null or missing status is replaced by a string, so the query has a `status` field even when no
 * filter is chosen. The invitees do the same.
 */
export const agentCommissions = (
  api: PlatformApi,
  session: string,
  { page, status, signal }: PageRequest<PlatformAgentCommissionStatus>,
) =>
  api.requestPage('user/agent/commissions', PlatformAgentCommission, page, {
    session,
    signal,
    query: { status: status ?? '' },
  })

export const agentInvitees = (
  api: PlatformApi,
  session: string,
  { page, status, signal }: PageRequest<PlatformAgentInviteeStatus>,
) =>
  api.requestPage('user/agent/invitees', PlatformAgentInvitee, page, {
    session,
    signal,
    query: { status: status ?? '' },
  })

export const agentWithdrawals = (
  api: PlatformApi,
  session: string,
  { page, signal }: PageRequest,
) => api.requestPage('user/agent/withdrawals', PlatformAgentWithdrawal, page, { session, signal })
