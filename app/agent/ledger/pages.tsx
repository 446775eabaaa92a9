/*
 * Shows the three ledger pages of an agent, which differ only in their texts, filters, list
 * provider and row function. Each passes these to `Ledger`, which holds the chosen filter, asks
 * `listOf` for the provider that belongs to it and hands that to `AgentPagedList`.
 */
import { type ReactNode, useId, useState } from 'react'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSegmentedControl } from '../../elements/segmented-control.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { ForEachAccount } from '../views/page.tsx'
import { AgentPagedList, type AgentPagedListProps } from './list.tsx'
import {
  type AgentListProvider,
  commissionsProvider,
  inviteesProvider,
  withdrawalsProvider,
} from './lists.ts'
import { commissionRow, inviteeRow, withdrawalRow } from './rows.ts'

/**
 * Commissions can also be `held` or `unknown`. These have labels in the rows but no filter of
 * their own here.
 */
export function AgentCommissionsPage() {
  const texts = useAppLocalizations()
  return (
    <AgentListScaffold title={texts.agentCommissions}>
      <Ledger
        label={texts.agentCommissions}
        filters={[
          ['confirming', texts.agentCommissionConfirming],
          ['settled', texts.agentCommissionSettled],
          ['reversed', texts.agentCommissionReversed],
        ]}
        listOf={commissionsProvider}
        rowOf={commissionRow}
        emptyText={texts.agentCommissionsEmpty}
      />
    </AgentListScaffold>
  )
}

export function AgentInviteesPage() {
  const texts = useAppLocalizations()
  return (
    <AgentListScaffold title={texts.agentInvitees}>
      <Ledger
        label={texts.agentInvitees}
        filters={[
          ['paid', texts.agentInviteePaid],
          ['confirming', texts.agentInviteeConfirming],
          ['unpaid', texts.agentInviteeUnpaid],
        ]}
        listOf={inviteesProvider}
        rowOf={inviteeRow}
        emptyText={texts.agentInviteesEmpty}
      />
    </AgentListScaffold>
  )
}

/**
 * Without `filters`, `Ledger` shows no segmented control and its status stays null. The arrow
 * function drops that status, since withdrawals are listed by visit alone.
 */
export function AgentWithdrawalsPage() {
  const texts = useAppLocalizations()
  return (
    <AgentListScaffold title={texts.agentWithdrawals}>
      <Ledger
        label={texts.agentWithdrawals}
        listOf={(visit) => withdrawalsProvider(visit)}
        rowOf={withdrawalRow}
        emptyText={texts.agentWithdrawalsEmpty}
      />
    </AgentListScaffold>
  )
}

function AgentListScaffold({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Scaffold title={title}>
      <ForEachAccount>{children}</ForEachAccount>
    </Scaffold>
  )
}

/**
 * `list` is left out because `Ledger` makes it from `listOf`; the remaining props go on to
 * `AgentPagedList` unchanged.
 */
interface LedgerProps<T, Status> extends Omit<AgentPagedListProps<T>, 'list'> {
  /** The filters in addition to "All". */
  filters?: readonly (readonly [Status, label: string])[]
  listOf: (visit: string, status: Status | null) => AgentListProvider<T>
}

/**
 * The `const` type parameter keeps the filter values as literal types, so that they are checked
 * against the statuses that `listOf` accepts.
 */
function Ledger<T, const Status extends string>({
  filters,
  listOf,
  ...list
}: LedgerProps<T, Status>) {
  const texts = useAppLocalizations()
  // The id stays the same while this component is mounted and differs between mounted instances.
  // Changing the filter therefore changes just one of the two arguments of `listOf`.
  const visit = useId()
  // Holds a status or the value of the "All" item, which becomes null before it is passed to
  // `listOf`.
  const [filter, setFilter] = useState<Status | ''>('')
  return (
    <main className="agent-page agent-ledger page-area">
      {filters && (
        <div className="filters">
          <SimpleSegmentedControl<Status | ''>
            label={list.label}
            items={[['', texts.agentFilterAll], ...filters]}
            value={filter}
            onChange={setFilter}
          />
        </div>
      )}
      <AgentPagedList {...list} list={listOf(visit, filter || null)} />
    </main>
  )
}
