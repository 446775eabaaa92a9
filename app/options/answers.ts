/*
 * Answers the providers that the connection declares with ones that belong to the options. The
 * read answer folds two asynchronous states into a single one that carries no value.
 */
import {
  accountRoutingReadProvider,
  domainRoutingPatchProvider,
  socks5ChainPatchProvider,
} from '../connection/account-answers.ts'
import type { Async } from '../state/container/async-notifier.ts'
import { override } from '../state/container/container.ts'
import { derive } from '../state/container/provide.ts'
import { accountRoutesProvider, domainRoutingProvider } from './domain-routing/routes.ts'
import { accountChainProvider, socks5ChainProvider } from './exit-chain/chain.ts'

/** Loading until both the domain routes and the exit proxy are known. */
const accountRoutingProvider = derive(({ watch }): Async<void> => {
  const ways = [watch(domainRoutingProvider), watch(socks5ChainProvider)]
  // A failure is looked for before readiness, so failed plus loading gives failed at once. If both
  // have failed, the error of the domain routes is returned, as they stand first in the array.
  const failed = ways.find(({ status }) => status === 'failed')
  if (failed?.status === 'failed') return { status: 'failed', error: failed.error }
  // One ready and one loading still counts as loading.
  const isReady = ways.every(({ status }) => status === 'ready')
  return isReady ? { status: 'ready', value: undefined } : { status: 'loading' }
})

/** Overrides for the providers that the connection declares. */
export const optionAnswers = [
  override(accountRoutingReadProvider, accountRoutingProvider),
  override(domainRoutingPatchProvider, accountRoutesProvider),
  override(socks5ChainPatchProvider, accountChainProvider),
]
