/*
 * Asks the service for the support chat's page, by one of two paths. A person with a session is
 * known by it, so the stored visitor id is neither read nor replaced. A guest sends the id kept
 * for this platform, if there is one, and stores the id that comes back for the next call.
 */
import type { Preferences } from '../../common/machine/preferences.ts'
import { anyJson } from '../../common/records/kind.ts'
import { filledText } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../api.ts'

const SupportSession = record(
  { html: filledText, visitorKey: anyJson.or(null) },
  { keys: snakeCase },
)

/** Fetches the HTML of the support chat. A stored visitor id continues a guest's conversation. */
export async function supportPage(
  api: PlatformApi,
  preferences: Preferences,
  {
    session,
    appVersion,
    signal,
  }: { session: string | null; appVersion: string; signal?: AbortSignal },
): Promise<string> {
  const { platformId } = api.config
  const knownVisitor = session ? undefined : await preferences.getSupportVisitor(platformId)
  const { html, visitorKey } = await api.request(
    session ? 'user/support/session' : 'guest/support/session',
    SupportSession.fromJson,
    {
      useSupportOrigin: true,
      data: { ...(knownVisitor !== undefined && { visitor_key: knownVisitor }) },
      headers: {
        'x-support-client': 'torvane',
        'x-support-platform': 'android',
        ...(appVersion && { 'x-support-version': appVersion }),
      },
      session,
      signal,
    },
  )
  // `visitorKey` accepts whatever JSON comes, so a missing or non-text key keeps the stored id and
  // the page still opens.
  if (!session && typeof visitorKey === 'string') {
    await preferences.saveSupportVisitor(platformId, visitorKey)
  }
  return html
}
