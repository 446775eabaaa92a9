import { decodeBase64 } from '../../common/encodings/base64.ts'
import { isList, type Json, type JsonObject } from '../../common/records/json.ts'
import { isVersion, maxDocumentBytes, parseObject, requireObject, utf8 } from './published-json.ts'
import { platformUris } from './uris.ts'

/** The origins of the service, and the keys that verify its documents. */
export interface PlatformConfig {
  /** Identifies the service, also in the keys of everything stored for it. */
  readonly platformId: string
  readonly configVersion: number
  /** In order of preference. */
  readonly apiOrigins: readonly string[]
  /** URLs of discovery documents, which name the current origins. */
  readonly discoverySources: readonly string[]
  readonly discoveryKeys: PlatformKeys
  readonly discoveryDecryptionKeys: PlatformKeys
  /** Verify the signatures of other configurations. */
  readonly configurationKeys: PlatformKeys
  /** Earlier origins of the API, as they were written then. */
  readonly legacyOrigins: readonly string[]
  readonly websiteOrigin: string | null
  readonly supportOrigin: string | null
  /** Where a person manages their account in the browser. */
  readonly consoleOrigins: readonly string[]
  /** The document that the configuration was read from. */
  readonly document: JsonObject
}

/** Keys of 32 bytes by their ids. */
export type PlatformKeys = ReadonlyMap<string, Uint8Array<ArrayBuffer>>

/** The path of the API on each of its origins. */
export const apiPathPrefix = '/api/v1/'

/** Throws a `SyntaxError` unless the document is valid. Its signature must be verified by the caller. */
export function decodePlatformConfig(text: string): PlatformConfig {
  if (utf8.encode(text).length > maxDocumentBytes) {
    throw new SyntaxError('Platform configuration exceeds size limit')
  }
  const document = parseObject(text)
  const { platform_id: platformId, config_version: configVersion } = document
  if (document.schema_version !== 1 || !isPlatformId(platformId) || !isVersion(configVersion)) {
    throw new SyntaxError('Invalid platform configuration identity')
  }
  const api = requireObject(document.api)
  const discovery = requireObject(document.discovery ?? {})
  const decryption = requireObject(discovery.decryption ?? {})
  if ((api.path_prefix ?? apiPathPrefix) !== apiPathPrefix) {
    throw new SyntaxError('Unsupported platform API path prefix')
  }
  const apiOrigins = platformUris(api.origins ?? null, true)
  if (apiOrigins.length === 0) throw new SyntaxError('No platform API origins configured')
  const discoverySources = platformUris(discovery.sources ?? [], false)
  const discoveryKeys = verificationKeys(discovery.verification_keys)
  const configurationKeys = verificationKeys(document.configuration_verification_keys)
  if (discoverySources.length > 0 && discoveryKeys.size === 0) {
    throw new SyntaxError('Discovery sources require verification keys')
  }
  if (Object.keys(decryption).length > 0 && decryption.algorithm !== 'AES-256-GCM') {
    throw new SyntaxError('Unsupported discovery encryption')
  }
  const legacyOrigins = document.legacy_origins ?? []
  platformUris(legacyOrigins, true)
  return {
    platformId,
    configVersion,
    apiOrigins,
    discoverySources,
    discoveryKeys,
    discoveryDecryptionKeys: platformKeys(decryption.keys ?? [], 'key_base64'),
    configurationKeys,
    legacyOrigins: legacyOrigins as readonly string[],
    websiteOrigin: readOrigin(document.website_origin),
    supportOrigin: readOrigin(document.support_origin),
    consoleOrigins: platformUris(document.console_origins ?? [], true),
    document,
  }
}

const isPlatformId = (json: Json | undefined): json is string =>
  typeof json === 'string' && /^[a-zA-Z0-9][a-zA-Z0-9._-]{0,79}$/.test(json)

const readOrigin = (json: Json = null): string | null =>
  json === null ? null : (platformUris([json], true)[0] ?? null)

const verificationKeys = (json: Json | undefined): PlatformKeys =>
  platformKeys(json ?? [], 'public_key_base64', 'Ed25519')

function platformKeys(json: Json, valueField: string, algorithm?: string): PlatformKeys {
  if (!isList(json) || json.length > 8) throw new SyntaxError('Invalid platform key list')
  const keys = new Map<string, Uint8Array<ArrayBuffer>>()
  for (const item of json) {
    const entry = requireObject(item)
    const { id, [valueField]: value } = entry
    if (
      typeof id !== 'string' ||
      !/^[a-zA-Z0-9._-]{1,80}$/.test(id) ||
      keys.has(id) ||
      (algorithm !== undefined && entry.algorithm !== algorithm) ||
      typeof value !== 'string'
    ) {
      throw new SyntaxError('Invalid platform key')
    }
    const key = decodeBase64(value)
    if (key.length !== 32) throw new SyntaxError('Platform keys must contain 32 bytes')
    keys.set(id, key)
  }
  return keys
}
