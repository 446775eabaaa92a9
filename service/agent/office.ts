/*
 * Builds the back office section in which the staff's decisions about agents are played. `show`
 * renders the tables and their buttons, and each button sends a form to the action of the same
 * name. An action first looks up its agent or withdrawal and refuses if the state no longer fits,
 * as the page may be out of date. Then it changes the record through `Agents`, `Ledger` or
 * directly, and returns a sentence to show. Decisions on requests and payments also send the agent
 * a notice.
 */
import { html } from '../pages/html.ts'
import type { Section } from '../pages/office.ts'
import { action, hidden, table, time } from '../pages/pieces.ts'
import type { Form } from '../pages/visit.ts'
import { Refusal, type World } from '../programme.ts'
import { yuan } from '../store/catalogue.ts'
import { type Agent, type Agents, isAgent, reviewedSlug } from './agents.ts'
import { isOpen, type Ledger, stateOf, type Withdrawal } from './ledger.ts'
import { confirmDays, requiredFriends, sampleAddress } from './terms.ts'

/** Plays the staff: reviews applications, keeps agents in check, and pays them. */
export function agentsOffice(agents: Agents, ledger: Ledger, world: World): Section {
  const { accounts, clock, news, origins } = world
  /** Sends the agent a notice, and returns the sentence that the back office shows. */
  const notify = ({ email }: { email: string }, title: string, text: string): string => {
    news.emit('notice', accounts.get(email), { title, text })
    return `${email} is told: ${title}.`
  }
  // `fits` only has to return something truthy, so `reviewedSlug` can serve as the test for
  // whether anything is in review.
  const agentIn = (form: Form, fits: (agent: Agent) => unknown): Agent => {
    const agent = agents.find(form.agent)
    if (agent && fits(agent)) return agent
    throw new Refusal(409, 'AGENT_OTHERWISE', 'That can’t be done with this account now.')
  }
  const withdrawalIn = (form: Form): Withdrawal => {
    // Form fields are text, so the numeric id is compared as text. A closed withdrawal is refused
    // just like an unknown one, which prevents paying twice from an old page.
    const withdrawal = ledger.withdrawals.find(({ id }) => String(id) === form.withdrawal)
    if (withdrawal && isOpen(withdrawal)) return withdrawal
    throw new Refusal(409, 'WITHDRAWAL_CLOSED', 'There is no such open withdrawal.')
  }
  const release = ({ email }: Agent) => {
    // This may include refunded sales, which stay reversed, since `stateOf` looks at the refund
    // first.
    for (const sale of ledger.salesOf(email)) sale.isHeld = false
  }
  const requestName = ({ status }: Agent) =>
    status === 'pending' ? 'agent application' : 'subdomain change'

  return {
    title: 'Agents',
    // The inner `show` is the function at the end of the module, not this property.
    show: () => show(agents, ledger),
    actions: {
      passConfirmationDays() {
        // Only brings the due time forward, for the sales of every inviter; `min` leaves those
        // that are due already as they are. `catchUp` does the confirming, and skips held sales
        // and those of frozen agents.
        for (const sale of ledger.sales) sale.confirmsAt = Math.min(sale.confirmsAt, clock.now())
        return `${confirmDays} days have passed for the orders of all friends.`
      },
      approveAgent(form) {
        const agent = agentIn(form, reviewedSlug)
        // Has to come before `approve`, which makes a pending agent active; the title would then
        // speak of a subdomain change.
        const title = `Your ${requestName(agent)} is approved`
        agents.approve(agent)
        // `approve` has just put the approved subdomain into `slug`, so this names the new one.
        return notify(agent, title, `Your promo address is ${agent.slug}.${origins.domain}.`)
      },
      declineAgent(form) {
        // Both checks come before any change, so a missing reason leaves the request in review.
        const [agent, reason] = [agentIn(form, reviewedSlug), reasonIn(form)]
        const title = `Your ${requestName(agent)} is declined`
        // An agent who asked for another subdomain stays an agent and keeps the current one; only
        // an application becomes rejected.
        agents.decline(agent, reason)
        return notify(agent, title, `Reason: ${reason}`)
      },
      pauseAgent(form) {
        const agent = agentIn(form, isAgent)
        // Affects orders from now on, which `noteOrder` marks as held. Earlier ones still confirm
        // on their due date.
        agent.status = 'suspended'
        return `${agent.email} is paused.`
      },
      freezeAgent(form) {
        const agent = agentIn(form, isAgent)
        // Goes further than a pause: `catchUp` also stops confirming earlier orders, and `pay`
        // refuses open withdrawals.
        agent.status = 'frozen'
        return `${agent.email} is frozen.`
      },
      resumeAgent(form) {
        const agent = agentIn(form, isAgent)
        agent.status = 'active'
        // New orders are no longer held, but those from the pause keep their mark until it is
        // cleared here.
        release(agent)
        return `${agent.email} is active, and nothing is held.`
      },
      revokeAgent(form) {
        const agent = agentIn(form, isAgent)
        // Gives up the subdomain, but leaves sales and withdrawals alone, so what was earned stays
        // in the balance.
        agents.revoke(agent)
        return `${agent.email} is no agent any more.`
      },
      approveWithdrawal(form) {
        withdrawalIn(form).status = 'approved'
        return 'The withdrawal is approved.'
      },
      payWithdrawal(form) {
        const withdrawal = withdrawalIn(form)
        // The hidden field is sent by only one of the two pay buttons; without it this is false.
        ledger.pay(withdrawal, { isAddressNew: Boolean(form.isAddressNew) })
        // The notice reads `payment`, which `pay` has just set.
        return notify(
          withdrawal,
          'Your withdrawal is paid',
          `${withdrawal.payment?.usdt} USDT went to ${withdrawal.address}.`,
        )
      },
      declineWithdrawal(form) {
        const [withdrawal, reason] = [withdrawalIn(form), reasonIn(form)]
        ledger.decline(withdrawal, reason)
        return notify(withdrawal, 'Your withdrawal is declined', `Reason: ${reason}`)
      },
    },
  }
}

function reasonIn({ reason = '' }: Form): string {
  // The `required` attribute of the input accepts blanks, so they are refused here: "  spam "
  // becomes "spam", and "  " is an error.
  if (reason.trim() !== '') return reason.trim()
  throw new Refusal(422, 'REASON_MISSING', 'Give a reason.')
}

function show(agents: Agents, ledger: Ledger) {
  const reason = html`<input name="reason" aria-label="Reason" placeholder="Reason" required>`
  const requestRow = (agent: Agent) => {
    const { email, slug, application } = agent
    const which = hidden('agent', email)
    return [
      email,
      slug ? `${slug} → ${reviewedSlug(agent)}` : reviewedSlug(agent),
      application.contact,
      application.channelNote,
      [
        action('approveAgent', 'Approve', which),
        action('declineAgent', 'Decline', [which, reason]),
      ],
    ]
  }
  const agentRow = (agent: Agent) => {
    const { email, status, slug } = agent
    const which = hidden('agent', email)
    const { available, pending } = ledger.balanceOf(email)
    // An active agent can have held sales too, and then gets a button that only releases them.
    const holds = ledger.salesOf(email).some((sale) => stateOf(sale) === 'held')
    const ways = [
      status !== 'suspended' && action('pauseAgent', 'Pause', which),
      status !== 'frozen' && action('freezeAgent', 'Freeze', which),
      action('revokeAgent', 'Revoke', which),
      status === 'active'
        ? holds && action('resumeAgent', 'Release held commission', which)
        : action('resumeAgent', 'Resume', which),
    ]
    // Applicants and former agents get no buttons here, as the actions would refuse them.
    return [email, status, slug, yuan(pending), yuan(available), isAgent(agent) && ways]
  }
  const withdrawalRow = ({ id, createdAt, email, amount, status }: Withdrawal) => {
    const which = hidden('withdrawal', id)
    // An approved withdrawal loses just the first button. The two for paying call the same action
    // and differ in the hidden field.
    const ways = [
      status === 'pending' && action('approveWithdrawal', 'Approve', which),
      action('payWithdrawal', 'Pay', which),
      action('payWithdrawal', 'Pay an unused address', [which, hidden('isAddressNew', 'on')]),
      action('declineWithdrawal', 'Decline', [which, reason]),
    ]
    return [time(createdAt), email, yuan(amount), status, ways]
  }
  // Contains both new applications and agents who ask for another subdomain.
  const requests = agents.all.filter(reviewedSlug)
  const open = ledger.withdrawals.filter(isOpen)
  const none = html`<p class="muted">None.</p>`
  return html`
    <p>Whoever has ${requiredFriends} friends that paid over ${confirmDays} days ago may apply. Friends are played under <a href="#invitations">Invitations</a>.</p>
    ${action('passConfirmationDays', 'The confirmation days pass')}
    <h3>In review</h3>
    ${requests.length > 0 ? table(['Account', 'Subdomain', 'Contact', 'Promotes', ''], requests.map(requestRow)) : none}
    <h3>Agents and applicants</h3>
    ${table(['Account', 'State', 'Subdomain', 'Pending', 'Available', ''], agents.all.map(agentRow))}
    <h3>Open withdrawals</h3>
    <p class="muted">An address to withdraw to: <code>${sampleAddress}</code></p>
    ${open.length > 0 ? table(['Asked', 'Account', 'Amount', 'State', ''], open.map(withdrawalRow)) : none}`
}
