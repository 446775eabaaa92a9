import {
  accountStandingProvider,
  accountWaysReadProvider,
  domainRoutingPatchProvider,
  mayConnectProvider,
  socks5ChainPatchProvider,
} from '../connection/account-answers.ts'
import { platformApiProvider } from '../platform/platform.ts'
import { checkUpdate } from '../platform/public-information.ts'
import { downloadSubscription, managesSubscription } from '../platform/subscription.ts'
import { accountProfileIdProvider, lineKeysProvider } from '../profiles/account-answers.ts'
import { type DownloadManaged, downloadManagedProvider } from '../profiles/request.ts'
import type { Async } from '../state/async-notifier.ts'
import { override } from '../state/container.ts'
import { uaProvider } from '../state/package-info.ts'
import { derive } from '../state/provide.ts'
import { releaseServiceProvider } from '../updates/check-for-update.ts'
import { canConnectProvider, platformProfileIdProvider } from './active-plan.ts'
import { accountRoutesProvider, domainRoutingProvider } from './domain-routing.ts'
import { lineAnswers } from './line-answers.ts'
import { platformAccountProvider } from './platform-account.ts'
import { platformLineKeysProvider } from './platform-lines.ts'
import { simpleAccountStandingProvider } from './simple-account-standing.tsx'
import { accountChainProvider, socks5ChainProvider } from './socks5-chain.ts'

/** Settles with both. */
const accountWaysProvider = derive(({ watch }): Async<void> => {
  const ways = [watch(domainRoutingProvider), watch(socks5ChainProvider)]
  const failed = ways.find(({ status }) => status === 'failed')
  if (failed?.status === 'failed') return { status: 'failed', error: failed.error }
  const isReady = ways.every(({ status }) => status === 'ready')
  return isReady ? { status: 'ready', value: undefined } : { status: 'loading' }
})

/** The session goes with the subscription of the person who is signed in, and with no other. */
const downloadManaged = derive(
  ({ read }): DownloadManaged =>
    (url, path) => {
      const api = read(platformApiProvider)
      if (!managesSubscription(api, url)) return undefined
      const { session, subscription } = read(platformAccountProvider)
      const isTheirs = url === subscription?.subscribeUrl
      const options = { userAgent: read(uaProvider), session: isTheirs ? session : null }
      return downloadSubscription(api, url, path, options)
    },
)

/** What the account answers to the rooms below it. */
export const accountAnswers = [
  override(mayConnectProvider, canConnectProvider),
  override(accountStandingProvider, simpleAccountStandingProvider),
  ...lineAnswers,
  override(accountProfileIdProvider, platformProfileIdProvider),
  override(
    lineKeysProvider,
    derive(({ notifier }) => notifier(platformLineKeysProvider)),
  ),
  override(accountWaysReadProvider, accountWaysProvider),
  override(domainRoutingPatchProvider, accountRoutesProvider),
  override(socks5ChainPatchProvider, accountChainProvider),
  override(downloadManagedProvider, downloadManaged),
  override(
    releaseServiceProvider,
    derive(({ read }) => ({
      checkUpdate: (asked) => checkUpdate(read(platformApiProvider), asked),
    })),
  ),
]
