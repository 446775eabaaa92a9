/*
 * Ties agents and their commissions to the rest of the service. Paid and refunded orders arrive as
 * news and go into the ledger, while the operations read and change the same `Agents` and `Ledger`
 * that the office and the seeding are given. Operations that change an agent answer with a newly
 * built overview, so the caller sees the state after the change. The lists share one helper that
 * filters, reverses and cuts them into pages.
 */
import { onePage } from '../http/one-page.ts'
import { invitationsProgramme } from '../invitations/programme.ts'
import { type Envelope, programme, Refusal, textOf } from '../programme.ts'
import { Agents, isAgent, nextChangeOf } from './agents.ts'
import {
  describeBalance,
  describeCommissions,
  describeInvitees,
  describeLevel,
  describeWithdrawal,
} from './describe.ts'
import { Ledger } from './ledger.ts'
import { agentsOffice } from './office.ts'
import { seedAgent } from './seed.ts'
import { confirmDays, firstOrderRate, levels, requiredFriends, withdrawTerms } from './terms.ts'

/** The affiliate programme: people with enough paying friends become agents, and earn money in place of free days. */
export const agentProgramme = programme((world) => {
  const { clock, news, origins, use } = world
  const { friends, friendsOf, linkOf, earnsMoney } = use(invitationsProgramme)
  // The ledger is built on the agents, so they have to come first. The callbacks below close over
  // both.
  const agents = new Agents(world)
  const ledger = new Ledger(world, agents)
  const hostOf = (slug: string) => `${slug}.${origins.domain}`

  // The list takes a function rather than an answer, so the agent is looked up at each call. An
  // approval or a revocation therefore counts without registering anything again.
  earnsMoney.push((inviter) => isAgent(agents.find(inviter)))
  news.on('orderPaid', (account, order) => {
    // Orders of accounts that nobody invited find no friend here, and leave the ledger untouched.
    const friend = friends.find(({ email }) => email === account.email)
    if (friend) ledger.noteOrder(friend, order)
  })
  news.on('orderRefunded', (_, order) => ledger.noteRefund(order))

  const overviewOf = (email: string) => {
    const agent = agents.find(email)
    const paid = ledger.paidFriendsOf(email)
    // A revoked agent keeps sight of the balance, though `level` turns null. Someone who has
    // merely applied gets null for both.
    const hasEarned = isAgent(agent) || agent?.status === 'revoked'
    return {
      status: agent?.status ?? 'none',
      eligibility: {
        paid_invitees: paid,
        required: requiredFriends,
        eligible: paid >= requiredFriends,
      },
      application: agent && {
        slug: agent.application.slug,
        submitted_at: agent.application.submittedAt,
        review_note: agent.application.reviewNote,
      },
      level: isAgent(agent) ? describeLevel(paid) : null,
      balance: hasEarned ? describeBalance(ledger, email, clock.now()) : null,
      domain: agent?.slug && {
        slug: agent.slug,
        url: `https://${hostOf(agent.slug)}`,
        status: agent.status === 'active' ? 'active' : 'suspended',
        pending_change: agent.wantedSlug && { slug: agent.wantedSlug, status: 'pending' },
        change_available_at: nextChangeOf(agent),
      },
      invite_url: linkOf(email),
      rules: {
        first_order_rate: firstOrderRate,
        confirm_days: confirmDays,
        levels,
        withdraw: withdrawTerms,
      },
    }
  }

  return {
    agents,
    ledger,
    seed: () => seedAgent(agents, ledger, world),
    catchUp: () => ledger.catchUp(),
    office: agentsOffice(agents, ledger, world),
    operations: {
      'GET user/agent/overview': ({ session }) => overviewOf(session.account.email),
      'GET user/agent/slug/check': ({ query }) => {
        const slug = query.get('slug') ?? ''
        // `issueWith` gives a reason against the slug or nothing, so availability is simply the
        // lack of a reason.
        const reason = agents.issueWith(slug)
        return { slug, hostname: hostOf(slug), available: !reason, reason }
      },
      'POST user/agent/apply': ({ session: { account }, data }) => {
        // This has to come before `apply`, so that a refusal records no application. With 3
        // friends required, 2 paying ones lead to the 403 and 3 let the request through.
        if (ledger.paidFriendsOf(account.email) < requiredFriends) {
          const message = `${requiredFriends} of your friends have to have paid first.`
          throw new Refusal(403, 'AGENT_NOT_ELIGIBLE', message)
        }
        agents.apply(account.email, {
          slug: textOf(data.slug),
          contact: textOf(data.contact).trim(),
          channelNote: textOf(data.channel_note).trim(),
        })
        return overviewOf(account.email)
      },
      'POST user/agent/domain/change': ({ session: { account }, data }) => {
        agents.askForChange(account.email, textOf(data.slug))
        return overviewOf(account.email)
      },
      'POST user/agent/withdraw': ({ session, data }) =>
        describeWithdrawal(
          ledger.withdraw(session.account.email, data.amount, textOf(data.address)),
        ),
      'GET user/agent/commissions': ({ session: { account }, query }) =>
        pageOf(describeCommissions(ledger.salesOf(account.email)), query),
      'GET user/agent/invitees': ({ session: { account }, query }) =>
        pageOf(describeInvitees(friendsOf(account.email), ledger.salesOf(account.email)), query),
      'GET user/agent/withdrawals': ({ session: { account }, query }) =>
        pageOf(ledger.withdrawalsOf(account.email).map(describeWithdrawal), query),
    },
  }
})

/** Newest first, and only of the status that is asked for. */
function pageOf(records: readonly { status: string }[], query: URLSearchParams): Envelope {
  // Without a status all records stay. `filter` makes a new array, so `reverse` leaves the
  // ledger's own lists in their order. Filtering comes before paging, or pages would have gaps
  // where other statuses were left out.
  const wanted = query.get('status')
  return onePage(
    records.filter(({ status }) => !wanted || status === wanted).reverse(),
    query,
    'page',
  )
}
