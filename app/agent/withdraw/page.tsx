/*
 * Lets an agent enter an amount and an address, see the estimated payout and request the
 * withdrawal. Two states meet here: the form's own notifier holds the input and the outcome, while
 * the agent's notifier holds the balance and the progress of a withdrawal. Validation runs on each
 * render to choose the errors and the estimate, and again on submitting. After success the page
 * closes itself; after an unknown result it stays open with a warning.
 */
import { useId } from 'react'
import { Divider } from '../../../kit/lists/divider.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { reveal } from '../../elements/reveal.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAgentProvider } from '../agent.ts'
import { AgentBadge } from '../badge.tsx'
import { agentCny, agentUsdt } from '../formats.ts'
import { AgentWithdrawalsPage } from '../ledger/pages.tsx'
import { emptyBalance, type PlatformAgentOverview } from '../records/overview.ts'
import type { PlatformAgentWithdrawRule } from '../records/rules.ts'
import { AgentCard } from '../views/cards.tsx'
import { AgentField, useCloseWhen } from '../views/form.tsx'
import { OverviewNotice } from '../views/overview-notice.tsx'
import { AgentHeaderAction, AgentPageBody, ForEachAccount } from '../views/page.tsx'
import { filterAddress, validateWithdrawal, withdrawFormProvider } from './form.ts'
import { filterAmount, type PlatformAgentWithdrawEstimate } from './money.ts'
import './page.css'

/** The page to request a withdrawal, with an estimate of the payout. */
export function AgentWithdrawPage() {
  const texts = useAppLocalizations()
  // Selects the overview alone, since this component needs nothing else; the form below watches
  // the progress itself. An overview that is already there keeps the form on screen even if a
  // later load fails.
  const overview = useProvider(platformAgentProvider, (agent) => agent.overview)
  // Goes into an array of actions, so React needs a key for it.
  const toHistory = (
    <AgentHeaderAction
      key="history"
      label={texts.agentWithdrawRecords}
      page={<AgentWithdrawalsPage />}
    />
  )
  return (
    <Scaffold title={texts.agentWithdraw} extraActions={overview ? [toHistory] : []}>
      <ForEachAccount>
        {overview ? (
          <Form overview={overview} />
        ) : (
          <AgentPageBody>
            <OverviewNotice />
          </AgentPageBody>
        )}
      </ForEachAccount>
    </Scaffold>
  )
}

function Form({ overview }: { overview: PlatformAgentOverview }) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  // The id gives each mounted form a notifier of its own, so two open withdrawal pages don't share
  // their input. It must stay the same between renders, or the typed text would be lost.
  const provider = withdrawFormProvider(useId())
  const form = useProvider(provider)
  const { withdrawal, loading } = useProvider(platformAgentProvider)
  // An issue can exist without being shown: an untouched amount counts as empty, but shownIssue
  // stays null until something is typed or an invalid form is submitted.
  const { shownIssue, showsAddressError, estimate } = validateWithdrawal(form, overview)
  const rule = overview.rules.withdraw
  const issues = {
    empty: texts.agentWithdrawAmountEmpty,
    belowMinimum: texts.agentWithdrawMinimum(agentCny(rule.minAmount)),
    exceedsBalance: texts.agentWithdrawExceeds,
  }
  const submit = () => void notifier(provider).submit()
  // The request has gone out, but no load is running that could bring the new balance. The button
  // then stops looking busy yet stays disabled, and the notice at the end of the page offers a
  // retry. Once the withdrawal is null again, submitting is possible.
  const isBalanceUnknown = withdrawal === 'sent' && !loading
  // Besides closing the page, isDone matters below while the page is still visible. The typed
  // amount is kept after success, so with a balance of 100 yuan and a withdrawal of 60, the
  // remaining 40 would make the form report an excess; the error is therefore hidden.
  useCloseWhen(form.isDone, texts.agentWithdrawSubmitted)
  // The balance shows a dash after a request was sent and until its effect is known, because the
  // old figure may be too high. The address field asks for a "done" key but has no onDone: Enter
  // finds no text field in the estimate that follows, so it neither moves the focus nor submits.
  return (
    <AgentPageBody
      footer={
        <SimpleActionButton
          primary
          label={texts.agentWithdrawSubmit}
          busy={withdrawal !== null && !isBalanceUnknown}
          onPressed={withdrawal === null && overview.status === 'active' ? submit : undefined}
        />
      }
    >
      <AgentCard spacing={12}>
        <div className="spread">
          <div>
            <h2 className="caption">{texts.agentAvailableBalance}</h2>
            <p className="withdrawable">
              {withdrawal === 'sent' && !form.isDone
                ? '—'
                : agentCny((overview.balance ?? emptyBalance).available)}
            </p>
          </div>
          <AgentBadge label="USDT · TRC20" tone="accent" />
        </div>
      </AgentCard>
      <AgentCard spacing={16}>
        <AgentField
          label={texts.agentWithdrawAmountLabel}
          hint={texts.agentWithdrawAmountHint(
            agentCny(rule.minAmount),
            agentCny(rule.freeFeeAmount),
          )}
          placeholder={texts.agentWithdrawAmountPlaceholder}
          prefixText="¥ "
          inputMode="decimal"
          filter={filterAmount}
          value={form.amount}
          onChange={(amount) => notifier(provider).edit({ amount })}
          errorText={shownIssue && !form.isDone ? issues[shownIssue] : undefined}
        />
        <AgentField
          name="address"
          label={texts.agentWithdrawAddressLabel}
          hint={texts.agentWithdrawAddressHint}
          placeholder="T…"
          filter={filterAddress}
          value={form.address}
          onChange={(address) => notifier(provider).edit({ address })}
          enterKeyHint="done"
          errorText={showsAddressError ? texts.agentWithdrawAddressInvalid : undefined}
        />
        <Estimate rule={rule} estimate={estimate} />
      </AgentCard>
      {form.error !== null && <InlineMessage answers level="error" message={form.error} />}
      {form.unconfirmed !== null && (
        <InlineMessage
          answers
          level="warning"
          message={texts.agentWithdrawUnconfirmed(agentCny(form.unconfirmed))}
        />
      )}
      {isBalanceUnknown && (
        <div className="agent-unknown-balance" ref={reveal}>
          <OverviewNotice />
        </div>
      )}
    </AgentPageBody>
  )
}

/**
 * Shows the conversion, the fee and the payout. For example, 100 yuan at 7.20 with a fee of 1 USDT
 * gives 1388 − 100 = 1288 hundredths of a USDT.
 */
function Estimate({
  rule,
  estimate,
}: {
  rule: PlatformAgentWithdrawRule
  /**
   * Null while the amount is empty or unreadable, which puts dashes in the rows. An amount below
   * the minimum or above the balance still gets an estimate, next to its error.
   */
  estimate: PlatformAgentWithdrawEstimate | null
}) {
  const texts = useAppLocalizations()
  // These cents are hundredths of a USDT, not of a yuan, so they mustn't be formatted with
  // agentCny.
  const usdt = (cents: bigint) => `${agentUsdt(cents)} USDT`
  // Zero is what the estimate gives from the free-fee amount on, and it reads as a waiver instead
  // of "−0".
  const fee = (cents: bigint) => (cents === 0n ? texts.agentWithdrawFeeWaived : `−${usdt(cents)}`)
  // The payout doesn't include the extra fee for an inactive address, so the note at the bottom
  // has to mention it.
  return (
    <div className="agent-estimate">
      <p className="spread">
        <span className="caption">{texts.agentWithdrawConversion(rule.cnyPerUsdt)}</span>
        <span>{estimate ? usdt(estimate.converted) : '—'}</span>
      </p>
      <p className="spread">
        <span className="caption">{texts.agentWithdrawFee}</span>
        <span>{estimate ? fee(estimate.fee) : '—'}</span>
      </p>
      <Divider />
      <label className="spread">
        <strong>{texts.agentWithdrawPayout}</strong>
        <output>{estimate ? usdt(estimate.payout) : '—'}</output>
      </label>
      <p className="caption">{texts.agentWithdrawInactiveNote(rule.inactiveAddressFeeUsdt)}</p>
    </div>
  )
}
