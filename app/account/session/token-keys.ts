import type { KeyStore } from '../../../device/key-store.ts'
import { logFailure } from '../../common/log/log.ts'
import { parseJson } from '../../common/records/json.ts'
import type { Kind } from '../../common/records/kind.ts'
import { platformCredentialKey } from '../../platform/credentials.ts'

/** Under which keys the machine's secure store holds what belongs to a person's account. */
export function accountKeys(platformId: string) {
  const session = platformCredentialKey('session', platformId)
  return {
    // These three go when the person signs out.
    session,
    profileIds: `${session}.profiles`,
    lineKeys: `${session}.lines`,
    // These stay, and serve the next time.
    logins: platformCredentialKey('logins', platformId),
    domainRoutes: (email: string) => ownKey('domain-routing', platformId, email),
    socks5Chain: (email: string) => ownKey('socks5-chain', platformId, email),
  }
}

/** For what one person has set, and another one who signs in here must not find. */
const ownKey = (name: string, platformId: string, email: string): string =>
  platformCredentialKey(name, `${platformId}|${email}`)

/** Gives what was kept as JSON. What can't be read is logged, and counts as missing. */
export async function readKept<T>(
  keys: KeyStore,
  key: string,
  kind: Kind<T>,
): Promise<T | undefined> {
  const text = await keys.read(key)
  try {
    return text === undefined ? undefined : kind.fromJson(parseJson(text))
  } catch (error) {
    logFailure(`${key} is damaged`, error)
    return undefined
  }
}
