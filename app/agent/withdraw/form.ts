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
  /** Whether it was submitted while something was wrong. From then on, all that is wrong is shown. */
  readonly attempted: boolean
  readonly error: string | null
  /** The amount of a withdrawal that may or may not have been made. No balance tells: others move it too. */
  readonly unconfirmed: bigint | null
  readonly isDone: boolean
}

export type PlatformAgentWithdrawIssue = 'empty' | 'belowMinimum' | 'exceedsBalance'

/** What an agent fills in to be paid. */
class WithdrawForm extends Notifier<WithdrawFormState> {
  #agent!: PlatformAgent

  protected override build(): WithdrawFormState {
    // That of the account which has opened the form: it sends nothing for the next one.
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
    const { amount, issue, isAddress } = judge(this.state, overview)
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

  /** The amount has to be entered anew, so that no second press asks for the same money. */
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

/** What is wrong with the form, how much of that is told already, and what it would come to. */
export function judge(form: WithdrawFormState, { rules, balance }: PlatformAgentOverview) {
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

/** A pasted address loses its blanks before it is cut. */
export const filterAddress = (text: string): string =>
  text.replace(/\s/g, '').slice(0, tronAddressLength)
