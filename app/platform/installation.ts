import { bytesToHex } from '@noble/hashes/utils.js'
import type { KeyStore } from '../../device/key-store.ts'
import { logFailure } from '../common/log/log.ts'
import type { JsonObject } from '../common/records/json.ts'
import type { App } from '../state/machine/app-plugin.ts'

/** The identity of this installation for the service. */
export interface PlatformInstallation {
  readonly installationId: string
  /** A secret that only this installation and the service know. */
  readonly installationKey: string
  /** Null on devices without one. */
  readonly deviceFingerprint: string | null
}

const idKey = 'pebbo.platform.installation.id'
const secretKey = 'pebbo.platform.installation.key'

/** Loads the identity, or creates one at first use and when the stored one is lost or damaged. */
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

/** The sign-in fields that describe this installation and its device. */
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
