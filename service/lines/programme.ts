import type { Account } from '../accounts.ts'
import { type Plan, plans, planWithId, statusOf } from '../plans.ts'
import { programme, Refusal } from '../programme.ts'
import { countryNames, freshLines, type Line } from './lines.ts'
import { encryptSubscription } from './subscription-envelope.ts'

/** The lines that come with a plan: as a catalogue for people, and as a configuration for the core. */
export const linesProgramme = programme(({ accounts, clock, keep, origins }) => {
  const lines = freshLines()
  /** The port of the proxy that plays all lines. */
  const proxy = keep('lineProxy', { port: 0 })
  const testHost = `test.${origins.domain}`

  const isActive = (account: Account) => statusOf(account, clock.now()) === 'active'
  const subscriptionOf = (account: Account): Buffer => {
    if (!isActive(account)) throw new Refusal(403, 'PLAN_INACTIVE', 'There is no active plan.')
    const theirs = lines.filter(({ rank }) => rank <= rankOf(account))
    const configuration = configure(theirs, proxy.port, `http://${testHost}/generate_204`)
    const envelope = encryptSubscription(JSON.stringify(configuration), account.subscriptionToken)
    return Buffer.from(JSON.stringify(envelope))
  }
  return {
    lines,
    proxy,
    testHost,
    /** Contains the proxy's port, so that an app downloads the lines again as soon as that changes. */
    subscribeUrl: ({ subscriptionToken }: Account) =>
      `${origins.api}/api/v1/client/subscribe?token=${subscriptionToken}&at=${proxy.port}`,
    operations: {
      'GET user/app/subscribe': ({ session }) => subscriptionOf(session.account),
      'GET client/subscribe': ({ query }) =>
        subscriptionOf(accounts.withSubscription(query.get('token') ?? '')),
      'GET user/app/catalog': ({ session: { account } }) => {
        const rank = rankOf(account)
        const isOpen = (line: Line) => isActive(account) && line.rank <= rank
        return {
          status: statusOf(account, clock.now()),
          current: account.plan && { rank },
          lines: lines.map((line) => ({
            ...describe(line),
            unlock: isOpen(line) ? null : offer(Math.max(line.rank, rank)),
          })),
        }
      },
    },
  }
})

const rankOf = ({ plan }: Account): number => planWithId(plan?.id)?.rank ?? 0

function configure(lines: readonly Line[], port: number, url: string) {
  const names = lines.map(({ name }) => name)
  const choices = ['Automatic', ...names]
  return {
    proxies: lines.map(({ key, name }) => ({
      name,
      type: 'http',
      server: '127.0.0.1',
      port,
      username: key,
    })),
    'proxy-groups': [
      { name: 'Lines', type: 'select', proxies: choices, url },
      { name: 'Automatic', type: 'url-test', proxies: names, url, interval: 300 },
      // Without it, the core adds a GLOBAL group of its own, which it tests against a public host.
      { name: 'GLOBAL', type: 'select', proxies: choices, url, hidden: true },
    ],
    rules: ['MATCH,Lines'],
  }
}

const describe = (line: Line) => ({
  key: line.key,
  name: line.name,
  display_name: line.displayName,
  country_code: line.countryCode,
  country_name: countryNames[line.countryCode],
  kind: line.relay ? 'relay' : 'direct',
  relay_label: line.relay,
  tag: line.tag,
  rate: line.rate,
  rank: line.rank,
})

/** The cheapest plan that unlocks lines of this rank. */
function offer(rank: number) {
  const plan: Plan = [plans.basic, plans.premium].find((it) => it.rank >= rank) ?? plans.ultimate
  return { plan_id: plan.id, plan_name: plan.name }
}
