/*
 * Binds providers that other folders declare to this folder's implementations, as one array of
 * overrides for a container. Some entries swap one provider for another, while the download and
 * release entries supply functions that read the API only when they are called.
 */
import {
  awaitsPlanProvider,
  mayConnectProvider,
  mayGoOnProvider,
} from '../connection/account-answers.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { checkUpdate } from '../platform/operations/public-information.ts'
import { downloadSubscription, managesSubscription } from '../platform/operations/subscription.ts'
import { accountProfileIdProvider, lineKeysProvider } from '../profiles/account-answers.ts'
import { type DownloadManaged, downloadManagedProvider } from '../profiles/downloads/request.ts'
import { override } from '../state/container/container.ts'
import { derive } from '../state/container/provide.ts'
import { uaProvider } from '../state/machine/package-info.ts'
import { releaseServiceProvider } from '../updates/check-for-update.ts'
import {
  canConnectProvider,
  canGoOnProvider,
  isPlanUnknownProvider,
  platformProfileIdProvider,
} from './plan/active-plan.ts'
import { platformLineKeysProvider } from './plan/lines.ts'
import { platformAccountProvider } from './session/signed-in.ts'

/** Sends the session token only with the download of the signed-in account's own subscription. */
const downloadManaged = derive(
  ({ read }): DownloadManaged =>
    (url, path) => {
      // The API and the account are read on each call, not when the function is derived, so a
      // download uses the account of that moment.
      const api = read(platformApiProvider)
      if (!managesSubscription(api, url)) return undefined
      const { session, subscription } = read(platformAccountProvider)
      // A managed URL needn't be this account's own, and then the session is null. Without a
      // subscription the comparison is with undefined, so no URL matches.
      const isTheirs = url === subscription?.subscribeUrl
      const options = { userAgent: read(uaProvider), session: isTheirs ? session : null }
      return downloadSubscription(api, url, path, options)
    },
)

/** Overrides for the providers that earlier rooms declare. */
export const accountAnswers = [
  override(mayConnectProvider, canConnectProvider),
  override(mayGoOnProvider, canGoOnProvider),
  override(awaitsPlanProvider, isPlanUnknownProvider),
  override(accountProfileIdProvider, platformProfileIdProvider),
  override(
    lineKeysProvider,
    derive(({ notifier }) => notifier(platformLineKeysProvider)),
  ),
  override(downloadManagedProvider, downloadManaged),
  override(
    releaseServiceProvider,
    derive(({ read }) => ({
      // Reading the API inside the callback lets a later check use the API that is current then.
      checkUpdate: (asked) => checkUpdate(read(platformApiProvider), asked),
    })),
  ),
]
