import type { Account } from './accounts.ts'
import type { Programme } from './programme.ts'
import { encryptSubscription } from './subscription-envelope.ts'

/** A line that people with a plan may use. */
export interface Line {
  readonly key: string
  readonly countryCode: string
  /** As it stands in the core's configuration. */
  readonly proxy: {
    readonly name: string
    readonly type: string
    readonly [option: string]: unknown
  }
}

/** Each leaves this machine through the proxy at the port. */
export const linesThrough = (port: number): Line[] =>
  [
    ['tokyo-1', 'jp', 'Tokyo'],
    ['singapore-1', 'sg', 'Singapore'],
    ['frankfurt-1', 'de', 'Frankfurt'],
  ].map(([key = '', countryCode = '', name = '']) => ({
    key,
    countryCode,
    proxy: { name, type: 'http', server: '127.0.0.1', port },
  }))

/** What a person has bought, and the lines that come with it. */
export function membershipProgramme(lines: readonly Line[], origin: string): Programme {
  return {
    'GET user/getSubscribe': ({ session: { account } }) => ({
      email: account.email,
      is_free: false,
      advanced_features_enabled: true,
      socks5_chain_enabled: true,
      plan_id: account.plan?.id,
      plan: account.plan && { name: account.plan.name },
      u: 0,
      d: account.plan?.used ?? 0,
      transfer_enable: account.plan?.traffic ?? 0,
      expired_at: account.plan?.expiresAt,
      subscribe_url: `${origin}/s/${account.subscriptionToken}`,
    }),
    'GET user/app/catalog': () => ({
      status: 'active',
      lines: lines.map(({ key, countryCode, proxy }) => ({
        key,
        name: proxy.name,
        country_code: countryCode,
      })),
    }),
    'GET user/app/subscribe': ({ session }) => subscriptionOf(session.account, lines),
  }
}

/** The configuration with the lines, for whoever knows the token in its address. */
export function subscriptionOf({ subscriptionToken }: Account, lines: readonly Line[]): Buffer {
  const proxies = lines.map(({ proxy }) => proxy)
  const group = { name: 'Lines', type: 'select', proxies: proxies.map(({ name }) => name) }
  const configuration = { proxies, 'proxy-groups': [group], rules: ['MATCH,Lines'] }
  const envelope = encryptSubscription(JSON.stringify(configuration), subscriptionToken)
  return Buffer.from(JSON.stringify(envelope))
}
