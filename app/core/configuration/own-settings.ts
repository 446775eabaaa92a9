import {
  entriesOf,
  isList,
  isObject,
  type Json,
  type JsonObject,
  objectOf,
} from '../../common/records/json.ts'
import { Dns } from '../../settings/dns.ts'
import { GeneralOverrideKey, PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { chosenKeys } from '../../settings/profile-overrides.ts'
import { Sniffer } from '../../settings/sniffer.ts'
import { Tun } from '../../settings/tun.ts'
import { privateRanges } from '../address-ranges.ts'
import type { MakeRealProfileState } from './make-real-profile-state.ts'

/** The input for building a configuration, with the profile parsed. */
export type OpenState = MakeRealProfileState & { readonly rawConfig: JsonObject }

/** The settings that override the profile. Null removes a key of the profile. */
export function ownSettings(state: OpenState): JsonObject {
  const { rawConfig: profile, realPatchConfig, authentication, defaultUA } = state
  const settings = PatchClashConfig.toJson(realPatchConfig)
  const generalKeys = Array.from(realPatchConfig.generalOverrideKeys, GeneralOverrideKey.toJson)
  const doors = Object.keys(profile).filter((key) => opensDoor.test(key))
  return {
    ...Object.fromEntries(doors.map((key) => [key, null])),
    ...Object.fromEntries(appKeys.map((key) => [key, settings[key] as Json])),
    'global-ua': realPatchConfig.globalUa?.trim() || defaultUA,
    authentication,
    ...chosenKeys(settings, new Set(generalKeys as string[])),
    tun: tunSection(state),
    ...otherSections(state),
  }
}

/** The keys that always come from the app's settings, never from the profile. */
const appKeys = [
  'mixed-port',
  'allow-lan',
  'mode',
  'log-level',
  'find-process-mode',
  'external-controller',
  'secret',
  'geox-url',
  'geo-auto-update',
  'geo-update-interval',
]

/** Keys that could let others use or control the core, or read its traffic. */
const opensDoor =
  /^((.+-)?port|external-.+|listeners|tunnels|bind-address|lan-.+|skip-auth-prefixes|(ss|vmess)-config|tuic-server|iptables|ebpf|mitm)$/

/** The "tun" section. The profile's own is ignored, since it could route traffic around the tunnel. */
function tunSection({ realPatchConfig, overrides, bypassPrivateRoute }: MakeRealProfileState) {
  const section: JsonObject = {
    ...Tun.toJson(realPatchConfig.tun),
    ...chosenKeys(Tun.toJson(overrides.tun), overrides.tunOverrideKeys),
    enable: realPatchConfig.tun.enable,
  }
  if (!bypassPrivateRoute) return section
  return { ...section, [excluded]: withItems(section[excluded], privateRanges) }
}

const excluded = 'route-exclude-address'

/** The sections in which the person can override single keys of the profile. */
function otherSections(state: OpenState): JsonObject {
  const { rawConfig: profile, overrides, keepEmptyDnsOverrides, appendSystemDns } = state
  const replace = (name: string, section: JsonObject, keys: ReadonlySet<string>): JsonObject => {
    const own = isObject(profile[name]) ? profile[name] : {}
    const chosen = entriesOf(chosenKeys(section, keys)).map(([key, value]): [string, Json] => {
      const whole = own[key]
      const isPart = !keys.has(key) && isObject(value) && isObject(whole)
      return [key, isPart ? { ...whole, ...value } : value]
    })
    return objectOf([...entriesOf(own), ...chosen])
  }
  const { dns, ntp, sniffer, dnsOverrideKeys, ntpOverrideKeys, snifferOverrideKeys } = overrides
  const chosenDns = entriesOf(Dns.toJson(dns)).filter(
    ([, value]) => keepEmptyDnsOverrides || !isEmpty(value),
  )
  const sections = {
    dns: replace('dns', objectOf(chosenDns), dnsOverrideKeys),
    ntp: replace('ntp', objectOf([...ntp]), ntpOverrideKeys),
    sniffer: replace('sniffer', Sniffer.toJson(sniffer), snifferOverrideKeys),
  }
  if (appendSystemDns) {
    const nameserver = withItems(sections.dns.nameserver, ['system://'])
    sections.dns = { ...sections.dns, nameserver }
  }
  return Object.fromEntries(Object.entries(sections).filter(([, section]) => !isEmpty(section)))
}

/** Adds the missing items to the list. */
const withItems = (list: Json | undefined, items: readonly string[]): Json[] => [
  ...new Set([...(isList(list) ? list : []), ...items]),
]

const isEmpty = (value: Json): boolean =>
  value === null || value === '' || (typeof value === 'object' && Object.keys(value).length === 0)
