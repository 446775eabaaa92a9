import { Notifier } from '../../state/container/notifier.ts'
import { family, provide } from '../../state/container/provide.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { isRefusal, type PlatformAgent, platformAgentProvider } from '../agent.ts'
import { emptyBalance, type PlatformAgentOverview } from '../records/overview.ts'
import { estimateAgentWithdrawal, parseAgentYuan } from './money.ts'
import { isTronAddress, tronAddressLength } from './tron-address.ts'

export interface WithdrawFormState {
  readonly amount: string
  readonly address: string
  /** Whether an invalid form was submitted. From then on, all errors are shown. */
  readonly attempted: boolean
  readonly error: string | null
  /** The amount of a withdrawal whose result is unknown. The balance can't tell, since it has other changes too. */
  readonly unconfirmed: bigint | null
  readonly isDone: boolean
}

export type PlatformAgentWithdrawIssue = 'empty' | 'belowMinimum' | 'exceedsBalance'

/** The form for a withdrawal. */
class WithdrawForm extends Notifier<WithdrawFormState> {
  #agent!: PlatformAgent

  protected override build(): WithdrawFormState {
    // The notifier of the account that has opened the form, so that nothing is sent for another account.
    this.#agent = this.notifier(platformAgentProvider)
    return {
      amount: '',
      address: '',
      attempted: false,
      error: null,
      unconfirmed: null,
      isDone: false,
    }
  }

  edit(fields: { amount: string } | { address: string }): void {
    this.change({ ...fields, error: null })
  }

  async submit(): Promise<void> {
    const { overview, withdrawal } = this.#agent.state
    if (overview?.status !== 'active' || withdrawal !== null || this.state.isDone) return
    const { amount, issue, isAddress } = validateWithdrawal(this.state, overview)
    if (issue !== null || !isAddress) return this.change({ attempted: true })
    this.change({ error: null })
    try {
      await this.#agent.withdraw(this.state.address, amount)
      this.change({ isDone: true })
    } catch (failure) {
      const error = reportFailure('Withdrawing', failure)
      if (isRefusal(failure)) this.change({ error })
      else this.#leaveOpen(amount, error)
    }
  }

  /** Clears the amount after an unknown result, so that pressing again can't request the same money twice. */
  #leaveOpen(unconfirmed: bigint, error: string): void {
    const saysTryAgain = error === currentAppLocalizations.value.platformRequestFailed
    this.change({
      amount: '',
      attempted: false,
      unconfirmed,
      error: saysTryAgain ? null : error,
    })
  }
}

export const withdrawFormProvider = family((_page: string) =>
  provide(WithdrawForm, { keepAlive: false }),
)

/** Validates the form, decides which errors to show yet, and estimates the payout. */
export function validateWithdrawal(
  form: WithdrawFormState,
  { rules, balance }: PlatformAgentOverview,
) {
  const amount = parseAgentYuan(form.amount) ?? 0n
  const isAddress = isTronAddress(form.address)
  let issue: PlatformAgentWithdrawIssue | null = null
  if (amount < 1n) issue = 'empty'
  else if (amount < rules.withdraw.minAmount) issue = 'belowMinimum'
  else if (amount > (balance ?? emptyBalance).available) issue = 'exceedsBalance'
  return {
    amount,
    issue,
    isAddress,
    shownIssue: form.attempted || form.amount !== '' ? issue : null,
    showsAddressError: !isAddress && (form.attempted || form.address.length >= tronAddressLength),
    estimate: issue === 'empty' ? null : estimateAgentWithdrawal(amount, rules.withdraw),
  }
}

/** Removes spaces from a pasted address, and then limits its length. */
export const filterAddress = (text: string): string =>
  text.replace(/\s/g, '').slice(0, tronAddressLength)
