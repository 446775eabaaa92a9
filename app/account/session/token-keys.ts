import type { KeyStore } from '../../../device/key-store.ts'
import { logFailure } from '../../common/log/log.ts'
import { parseJson } from '../../common/records/json.ts'
import type { Kind } from '../../common/records/kind.ts'
import { platformCredentialKey } from '../../platform/credentials.ts'

/** The keys of the account's data in the machine's secure store. */
export function accountKeys(platformId: string) {
  const session = platformCredentialKey('session', platformId)
  return {
    // Deleted when the person signs out.
    session,
    profileIds: `${session}.profiles`,
    lineKeys: `${session}.lines`,
    // Kept when the person signs out.
    logins: platformCredentialKey('logins', platformId),
    domainRoutes: (email: string) => ownKey('domain-routing', platformId, email),
    socks5Chain: (email: string) => ownKey('socks5-chain', platformId, email),
  }
}

/** A key for the settings of one account, which contains its e-mail address. */
const ownKey = (name: string, platformId: string, email: string): string =>
  platformCredentialKey(name, `${platformId}|${email}`)

/** Reads a stored JSON value. An invalid one is logged, and counts as missing. */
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
