/*
 * Sends the requests about notices to the service. Fetching works with or without a session and
 * leaves an empty app version out of the query. The three changes need a session, so a guest's
 * marks can't go this way and are kept by `LocalMarks`.
 */
import { done, type PlatformApi } from '../platform/api.ts'
import { PlatformNotificationFeed } from './item.ts'

const platform = 'android'

/** Fetches the account's notices or, without a session, those for guests. */
export const notifications = (
  api: PlatformApi,
  session: string | null,
  appVersion: string,
  signal?: AbortSignal,
): Promise<PlatformNotificationFeed> =>
  api.request(
    `${session ? 'user' : 'guest'}/notification/fetch`,
    PlatformNotificationFeed.fromJson,
    {
      query: { platform, ...(appVersion && { app_version: appVersion }) },
      session: session ?? undefined,
      signal,
    },
  )

export const markNotificationsRead = (api: PlatformApi, session: string, ids: readonly string[]) =>
  api.request('user/notification/read', done, { data: { item_ids: ids, platform }, session })

/**
 * Sends no ids, so which notices are meant is left to the service.
 */
export const markAllNotificationsRead = (api: PlatformApi, session: string) =>
  api.request('user/notification/read-all', done, { data: { platform }, session })

export const acknowledgeNotification = (api: PlatformApi, session: string, id: string) =>
  api.request('user/notification/ack', done, { data: { item_id: id, platform }, session })
