/*
 * Answers what plan the signed-in account holds and shows all accounts in the back office. No
 * timer resets traffic: `catchUp` brings the held plans up to the clock by changing them in place,
 * so it has to run before their figures are read. The answer and the catching up share
 * `nextReset`, so the time that is told is the one that is applied.
 */
import { type Account, seedPassword } from '../accounts.ts'
import { linesProgramme } from '../lines/programme.ts'
import { html } from '../pages/html.ts'
import { table, time } from '../pages/pieces.ts'
import { cycleOf, gigabyte, type HeldPlan, isFree, planWithId, statusOf } from '../plans.ts'
import { programme } from '../programme.ts'
import { seedAccounts } from './seed.ts'

/** The plan that a person holds, and how much of it is left. */
export const membershipProgramme = programme((world) => {
  const { accounts, clock, use } = world
  return {
    seed: () => seedAccounts(world),
    catchUp() {
      for (const { plan } of accounts.all) if (plan) resetWhenDue(plan, clock.now())
    },
    operations: {
      'GET user/getSubscribe': ({ session: { account } }) => {
        const { email, plan } = account
        // Without a plan this is false, while `is_free` stays undefined: such an account is
        // neither paid nor free.
        const isPaid = plan !== undefined && !isFree(plan)
        return {
          email,
          is_free: plan && isFree(plan),
          advanced_features_enabled: isPaid,
          socks5_chain_enabled: isPaid,
          plan_id: plan?.id,
          plan: plan && {
            name: plan.name,
            level: planWithId(plan.id)?.rank,
            reset_traffic_method: isPaid ? resetMethods.monthly : resetMethods.daily,
          },
          u: 0,
          d: plan?.used ?? 0,
          transfer_enable: plan?.traffic ?? 0,
          expired_at: plan?.expiresAt,
          next_reset_at: plan && nextReset(plan),
          subscribe_url: use(linesProgramme).subscribeUrl(account),
        }
      },
    },
    office: {
      title: 'Accounts',
      show: () => html`
        <p class="muted">Those that the service began with have the password <code>${seedPassword}</code>.</p>
        ${table(
          ['Account', 'Plan', 'State', 'Traffic', 'Ends', 'Devices'],
          accounts.all.map((account) => describe(account, clock.now())),
        )}`,
    },
  }
})

const resetMethods = { monthly: 1, daily: 5 }

/** When the traffic is reset next; undefined when the plan ends before that. */
const nextReset = ({ resetsAt, expiresAt }: HeldPlan): number | undefined =>
  resetsAt !== undefined && resetsAt < (expiresAt ?? Infinity) ? resetsAt : undefined

/**
 * Goes from cycle to cycle until the next reset is in the future or the plan ends first. A daily
 * plan that is 61 days late takes 62 rounds.
 */
function resetWhenDue(plan: HeldPlan, now: number): void {
  for (let due = nextReset(plan); due !== undefined && due <= now; due = nextReset(plan)) {
    plan.used = 0
    // Counts from the time that was due, not from `now`, so a late call does not shift later
    // resets.
    plan.resetsAt = due + cycleOf(plan)
  }
}

function describe(account: Account, now: number) {
  const { email, plan, devices, deviceLimit } = account
  // `Number` drops a trailing zero: "100.0" becomes 100, and 12.5 stays.
  const inGigabytes = (bytes: number) => Number((bytes / gigabyte).toFixed(1))
  return [
    email,
    plan?.name,
    plan ? statusOf(account, now) : 'no plan',
    plan && `${inGigabytes(plan.used)} of ${inGigabytes(plan.traffic)} GB`,
    plan && (plan.expiresAt === null ? 'never' : time(plan.expiresAt)),
    `${devices.length} of ${deviceLimit ?? 'any number'}`,
  ]
}
