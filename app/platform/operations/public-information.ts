import type { JsonObject } from '../../common/records/json.ts'
import { anyObject } from '../../common/records/kind.ts'
import type { UpdateTarget } from '../../updates/update-target.ts'
import type { PlatformApi } from '../api.ts'

// Operations that need no session.

/** The public configuration, with the options for registering. */
export const registrationOptions = (api: PlatformApi, signal?: AbortSignal): Promise<JsonObject> =>
  api.request('guest/comm/config', anyObject.fromJson, { signal })

/** The latest release of the app for a platform, and whether the update is required. */
export const checkUpdate = (
  api: PlatformApi,
  asked: UpdateTarget & { readonly version: string; readonly buildNumber: number },
): Promise<JsonObject> =>
  api.request('client/app/checkUpdate', anyObject.fromJson, {
    query: {
      platform: asked.platform,
      arch: asked.arch,
      package_type: asked.packageType,
      channel: 'stable',
      version: asked.version,
      build_number: String(asked.buildNumber),
    },
  })
