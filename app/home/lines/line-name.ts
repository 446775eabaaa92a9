import type { PlatformLine } from '../../platform/operations/line-catalog.ts'

/** The parts of a line's name, which the service writes as "🇯🇵 JP-Tokyo-01-vless". */
export interface LineName {
  readonly name: string
  readonly detail: string | null
}

/** Removes flag and protocol, and separates the parts with " · ". Without a protocol, only the flag is removed. */
export function simpleLineTitle(line: string): string {
  const name = line.replace(leadingFlag, '')
  const protocol = name.search(protocolSuffix)
  if (protocol <= 0) return name
  return name.slice(0, protocol).trim().replace(/[-_]/g, ' · ')
}

/** Splits a line's title. Of three parts or more, the last is the detail, and the one before it is dropped. */
export function simpleLineName(line: string): LineName {
  const title = simpleLineTitle(line)
  const parts = title.split(' · ')
  if (parts.length < 3) return { name: title, detail: null }
  return { name: parts.slice(0, -2).join(' · '), detail: parts.at(-1)! }
}

/** The country code of the flag at the beginning, such as "JP"; null without a flag. */
export function simpleLineCountry(line: string): string | null {
  const flag = leadingFlag.exec(line)?.[1]
  if (!flag) return null
  return Array.from(flag, (sign) => String.fromCodePoint(sign.codePointAt(0)! - 127_397)).join('')
}

/** The line's name for the person: the service's display name, or else a part of the technical name. */
export const simpleLineLabel = (line: string, listed?: PlatformLine): string =>
  listed?.displayName || simpleLineName(line).name || line

export const lineCountryCode = (line: string, listed?: PlatformLine): string | null =>
  listed?.countryCode || simpleLineCountry(line)

/** Whether traffic reaches the line directly or through a relay. */
export interface LineRoute {
  /** Null if unknown. */
  readonly kind: 'relay' | 'direct' | null
  /** The name of the relay's location. */
  readonly relayLabel: string | null
}

export function simpleLineRoute(line: string, listed?: PlatformLine): LineRoute {
  const [, ...parts] = simpleLineTitle(line).split(' · ')
  const route = parts.at(-1)?.trim() ?? ''
  const kind = listed ? (listed.relay ? 'relay' : 'direct') : kindOf(route)
  const named = kind === 'relay' && relay.test(route) ? route.replace(relay, '').trim() : null
  return { kind, relayLabel: (listed?.relayLabel ?? named) || null }
}

function kindOf(route: string): LineRoute['kind'] {
  if (/^(直连|direct)$/i.test(route)) return 'direct'
  return relay.test(route) ? 'relay' : null
}

/** The factor by which the line's traffic counts, such as "2x"; null unless it is above 1. */
export function simpleLineRate(listed?: PlatformLine): string | null {
  const hundredths = Math.round((listed?.rate ?? 1) * 100)
  if (!Number.isSafeInteger(hundredths)) return '—'
  return hundredths > 100 ? `${hundredths / 100}x` : null
}

const relay = /^(中转|relay)\s*/i
const leadingFlag = /^\s*([\u{1F1E6}-\u{1F1FF}]{2})\s*/u
const protocolSuffix = /[-_](?:vless|vmess|reality|hysteria2?|trojan|shadowsocks|ss)(?:[-_ ]|$)/i
