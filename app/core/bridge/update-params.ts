import { logLevels } from '../../common/log/log-level.ts'
import { boolean, integer, listOf, oneOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'
import {
  ExternalControllerStatus,
  type GeneralOverrideKey,
  Mode,
  type PatchClashConfig,
} from '../../settings/patch-clash-config.ts'
import { CoreOptions } from './setup-params.ts'

/** The settings that the core can change without a new configuration. Null leaves a setting unchanged. */
export const UpdateParams = record(
  {
    mode: Mode,
    mixedPort: integer,
    allowLan: boolean,
    logLevel: oneOf(logLevels),
    externalController: ExternalControllerStatus,
    secret: string,
    ipv6: boolean.orNull,
    unifiedDelay: boolean.orNull,
    tcpConcurrent: boolean.orNull,
    /** Who may use the core's port: each an entry "user:password". */
    authentication: listOf(string),
    options: CoreOptions,
  },
  { keys: kebabCase, optional: ['ipv6', 'unifiedDelay', 'tcpConcurrent'] },
)
export interface UpdateParams extends ValueOf<typeof UpdateParams> {}

export function toUpdateParams(
  config: PatchClashConfig,
  credentials: readonly string[],
  coreOptions: CoreOptions,
): UpdateParams {
  const { mode, mixedPort, allowLan, logLevel, externalController, secret } = config
  // Null unless the person overrides this key of the profile.
  const chosen = <Key extends GeneralOverrideKey>(key: Key): PatchClashConfig[Key] | null =>
    config.generalOverrideKeys.has(key) ? config[key] : null
  return {
    mode,
    mixedPort,
    allowLan,
    logLevel,
    externalController,
    secret,
    ipv6: chosen('ipv6'),
    unifiedDelay: chosen('unifiedDelay'),
    tcpConcurrent: chosen('tcpConcurrent'),
    authentication: credentials,
    options: coreOptions,
  }
}

/** The settings that reach the core only with a new configuration. */
export const withoutUpdateParams = (config: PatchClashConfig): Partial<PatchClashConfig> =>
  Object.fromEntries(Object.entries(config).filter(([name]) => !updated.has(name)))

const updated = new Set([...Object.keys(UpdateParams.fields), ...Object.keys(CoreOptions.fields)])
