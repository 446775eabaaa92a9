import { appChannel, type Channels } from '../../../device/channels.ts'
import type { Json } from '../../common/records/json.ts'
import type { Kind } from '../../common/records/kind.ts'

/** Calls the app channel. Returns undefined for an empty answer; throws when the machine lacks the method. */
export async function askAppChannel<T>(
  channels: Channels,
  kind: Kind<T>,
  method: string,
  options?: object,
): Promise<T | undefined> {
  const answer = (await channels.call(appChannel, method, options)) as Json | undefined
  return answer === undefined || answer === null ? undefined : kind.fromJson(answer)
}
