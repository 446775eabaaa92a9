import { generateRandomSecret } from '../common/ids/random-secret.ts'
import { logLevels } from '../common/log/log-level.ts'
import type { JsonObject } from '../common/records/json.ts'
import {
  boolean,
  integer,
  mapOf,
  oneOf,
  setOf,
  string,
  type ValueOf,
} from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'
import { salvaging } from '../common/records/salvage.ts'
import { Dns } from './dns.ts'
import { Tun } from './tun.ts'

/** How the core chooses between the lines and a direct connection. */
export const Mode = oneOf(['rule', 'global', 'direct'])
export type Mode = ValueOf<typeof Mode>

export const GeodataLoader = oneOf(['standard', 'memconservative'])
export type GeodataLoader = ValueOf<typeof GeodataLoader>

export const FindProcessMode = oneOf(['always', 'off'])
export type FindProcessMode = ValueOf<typeof FindProcessMode>

/** How the core's outgoing network interface is chosen. */
export type InterfaceNameMode = 'clear' | 'follow' | 'custom'

/** The address at which other programs can control the core; empty when they can't. */
export const ExternalControllerStatus = oneOf({ close: '', open: '127.0.0.1:9090' })
export type ExternalControllerStatus = ValueOf<typeof ExternalControllerStatus>

/** The top-level keys of a profile that can be overridden. */
export const GeneralOverrideKey = oneOf({
  testUrl: 'test-url',
  unifiedDelay: 'unified-delay',
  tcpConcurrent: 'tcp-concurrent',
  ipv6: 'ipv6',
  geodataLoader: 'geodata-loader',
})
export type GeneralOverrideKey = ValueOf<typeof GeneralOverrideKey>

/** The person's settings of the core. Only the chosen keys override a profile. */
export const PatchClashConfig = record(
  {
    mixedPort: integer.or(7890),
    allowLan: boolean.or(false),
    mode: Mode.or('rule'),
    logLevel: oneOf(logLevels).or('info'),
    ipv6: boolean.or(false),
    findProcessMode: FindProcessMode.or('always'),
    tcpConcurrent: boolean.or(false),
    unifiedDelay: boolean.or(true),
    testUrl: string.or('https://www.gstatic.com/generate_204'),
    geodataLoader: GeodataLoader.or('memconservative'),
    geoAutoUpdate: boolean.or(true),
    /** In hours. */
    geoUpdateInterval: integer.or(24),
    /** The download URLs of the core's geo databases; the core has defaults for missing ones. */
    geoxUrl: mapOf(string).or(new Map()),
    /** The `User-Agent` header of downloads; null for the defaults. */
    globalUa: string.orNull,
    externalController: ExternalControllerStatus.or('close'),
    secret: string.or(''),
    generalOverrideKeys: setOf(GeneralOverrideKey).or(new Set(['unifiedDelay'])),
    tun: salvaging('tun config', Tun).or(Tun.defaults),
    tunOverrideKeys: setOf(string).or(new Set()),
    dns: salvaging('dns config', Dns).or(Dns.defaults),
    /** The overridden keys, by the core's names. "fallback-filter.geoip" is a nested key. */
    dnsOverrideKeys: setOf(string).or(new Set()),
    others: unknownKeys,
  },
  { keys: kebabCase, upgrade: upgradeCoreSettings },
)
export interface PatchClashConfig extends ValueOf<typeof PatchClashConfig> {}

/** Upgrades settings from before single keys could be chosen: every key that was set overrides the profile. */
export function upgradeCoreSettings(json: JsonObject): JsonObject {
  const generalKeys = formerGeneralKeys.filter((key) => json[key] !== undefined)
  return {
    ...(json.dns !== undefined && { 'dns-override-keys': formerDnsKeys }),
    ...(generalKeys.length > 0 && { 'general-override-keys': generalKeys }),
    ...json,
  }
}

const formerGeneralKeys = ['unified-delay', 'tcp-concurrent', 'ipv6', 'geodata-loader']

const formerDnsKeys = [
  'enable',
  'listen',
  'use-hosts',
  'use-system-hosts',
  'ipv6',
  'respect-rules',
  'prefer-h3',
  'enhanced-mode',
  'fake-ip-range',
  'fake-ip-filter',
  'default-nameserver',
  'nameserver-policy',
  'nameserver',
  'fallback',
  'proxy-server-nameserver',
  'fallback-filter.geoip',
  'fallback-filter.geoip-code',
  'fallback-filter.geosite',
  'fallback-filter.ipcidr',
  'fallback-filter.domain',
]

/** An open controller needs a secret, a closed one has none. */
export function ensureControllerSecret(config: PatchClashConfig): PatchClashConfig {
  const { externalController, secret } = config
  if ((externalController === 'open') === (secret !== '')) return config
  return { ...config, secret: externalController === 'open' ? generateRandomSecret() : '' }
}
