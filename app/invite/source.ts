import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import type { PlatformApi } from '../platform/api.ts'
import { requestFailed } from '../platform/api-exception.ts'
import { derive } from '../state/container/provide.ts'
import { PlatformInviteOverview, PlatformInviteRecordPage } from './records.ts'

/** The API requests for the invitations of the current session. */
export const platformInviteRewardSourceProvider = derive(
  ({ watch, notifier }) => {
    const session = watch(sessionProvider)
    const ask = async <T>(operation: (api: PlatformApi, session: string) => Promise<T>) => {
      if (session === null) throw requestFailed(new Error('Nobody is signed in'))
      return await notifier(platformAccountProvider).ask(session, operation)
    }
    return {
      overview: () => ask(inviteRewardOverview),
      records: (page: number, signal: AbortSignal) =>
        ask((api, session) => inviteRewardRecords(api, session, page, signal)),
    }
  },
  { keepAlive: true },
)

const inviteRewardOverview = (api: PlatformApi, session: string) =>
  api.request('user/invite/reward/overview', PlatformInviteOverview.fromJson, { session })

const inviteRewardRecords = (
  api: PlatformApi,
  session: string,
  page: number,
  signal: AbortSignal,
) =>
  api.send('user/invite/reward/records', PlatformInviteRecordPage.fromJson, {
    session,
    signal,
    query: { current: String(page), page_size: '20' },
  })
