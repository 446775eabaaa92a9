import type { KeyStore } from '../../device/key-store.ts'
import { toSha256 } from '../common/encodings/to-sha256.ts'

/** The key of a secret that belongs to one platform, or to one account of it. */
export function platformCredentialKey(name: string, scope: string, version = 2): string {
  return `pebbo.platform.${name}.v${version}.${toSha256(scope)}`
}

/**
 * Moves a secret to its present key, from the first of the former keys that has one. Data under the same keys with a
 * suffix moves along. Runs once, and deletes all former keys.
 */
export async function migratePlatformCredential(
  legacyKeys: readonly string[],
  store: KeyStore,
  key: string,
  suffixes: readonly string[] = [],
): Promise<void> {
  const marker = `${key}.migrated`
  if ((await store.read(marker)) !== undefined) return
  const formerKeys = legacyKeys.filter((formerKey) => formerKey !== key)
  if ((await store.read(key)) === undefined) await copyFirst(formerKeys, store, key, suffixes)
  for (const formerKey of formerKeys) {
    for (const suffix of ['', ...suffixes]) await store.remove(formerKey + suffix)
  }
  await store.write(marker, '1')
}

async function copyFirst(
  formerKeys: readonly string[],
  store: KeyStore,
  key: string,
  suffixes: readonly string[],
): Promise<void> {
  for (const formerKey of formerKeys) {
    const secret = await store.read(formerKey)
    if (secret === undefined) continue
    for (const suffix of suffixes) {
      const value = await store.read(formerKey + suffix)
      if (value !== undefined) await store.write(key + suffix, value)
    }
    // Written last, since its presence shows that the migration is complete.
    return await store.write(key, secret)
  }
}
