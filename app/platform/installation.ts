import { bytesToHex } from '@noble/hashes/utils.js'
import type { KeyStore } from '../../device/key-store.ts'
import { logFailure } from '../common/log/log.ts'
import type { JsonObject } from '../common/records/json.ts'
import type { App } from '../state/machine/app-plugin.ts'

/** By what the service tells this installation of the app from all others. */
export interface PlatformInstallation {
  readonly installationId: string
  /** Known to this installation and the service only. */
  readonly installationKey: string
  /** Null where the device doesn't tell one. */
  readonly deviceFingerprint: string | null
}

const idKey = 'pebbo.platform.installation.id'
const secretKey = 'pebbo.platform.installation.key'

/** Gives the identity that was made at the first use. When it is lost or damaged, this becomes a new installation. */
export async function loadPlatformInstallation(
  keys: KeyStore,
  app: App | null,
): Promise<PlatformInstallation> {
  const deviceFingerprint = await readPlatformDeviceFingerprint(app)
  const [id = '', key = ''] = [await keys.read(idKey), await keys.read(secretKey)]
  if (uuid.test(id) && /^[\da-f]{64}$/.test(key)) {
    return { installationId: id, installationKey: key, deviceFingerprint }
  }
  const installationId = crypto.randomUUID()
  const installationKey = bytesToHex(crypto.getRandomValues(new Uint8Array(32)))
  await keys.write(idKey, installationId)
  await keys.write(secretKey, installationKey)
  return { installationId, installationKey, deviceFingerprint }
}

const uuid = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/

async function readPlatformDeviceFingerprint(app: App | null): Promise<string | null> {
  try {
    return (await app?.getDeviceFingerprint()) ?? null
  } catch (error) {
    logFailure('Reading the device fingerprint failed', error)
    return null
  }
}

/** What the service is told of this installation and its device when a person signs in. */
export type InstallationFields = JsonObject

export const installationFields = (
  { installationId, installationKey, deviceFingerprint }: PlatformInstallation,
  deviceProfile: JsonObject,
): InstallationFields => ({
  installation_id: installationId,
  installation_key: installationKey,
  ...(deviceFingerprint !== null && { device_fingerprint: deviceFingerprint }),
  ...deviceProfile,
})
