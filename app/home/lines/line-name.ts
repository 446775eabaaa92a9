import type { PlatformLine } from '../../platform/operations/line-catalog.ts'

/** A line's name as its parts are shown: the service writes "🇯🇵 JP-Tokyo-01-vless". */
export interface LineName {
  readonly name: string
  readonly detail: string | null
}

/** Without the protocol at its end, and with the parts set apart. A name without a protocol is left as it is. */
export function simpleLineTitle(line: string): string {
  const name = line.replace(leadingFlag, '')
  const protocol = name.search(protocolSuffix)
  if (protocol <= 0) return name
  return name.slice(0, protocol).trim().replace(/[-_]/g, ' · ')
}

/** With three parts or more, the last is a detail, and the one before it is left out. */
export function simpleLineName(line: string): LineName {
  const title = simpleLineTitle(line)
  const parts = title.split(' · ')
  if (parts.length < 3) return { name: title, detail: null }
  return { name: parts.slice(0, -2).join(' · '), detail: parts.at(-1)! }
}

/** The country of the flag at the beginning, as two capital letters. */
export function simpleLineCountry(line: string): string | null {
  const flag = leadingFlag.exec(line)?.[1]
  if (!flag) return null
  return Array.from(flag, (sign) => String.fromCodePoint(sign.codePointAt(0)! - 127_397)).join('')
}

/** What people know the line by: the service's own words, where it has some. */
export const simpleLineLabel = (line: string, listed?: PlatformLine): string =>
  listed?.displayName || simpleLineName(line).name || line

export const lineCountryCode = (line: string, listed?: PlatformLine): string | null =>
  listed?.countryCode || simpleLineCountry(line)

/** The way that traffic takes to the line. */
export interface LineRoute {
  /** Null when nothing tells. */
  readonly kind: 'relay' | 'direct' | null
  /** The place that it leads over. */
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

/** How many times the traffic of a line is counted, where that is more than once. */
export function simpleLineRate(listed?: PlatformLine): string | null {
  const hundredths = Math.round((listed?.rate ?? 1) * 100)
  if (!Number.isSafeInteger(hundredths)) return '—'
  return hundredths > 100 ? `${hundredths / 100}x` : null
}

const relay = /^(中转|relay)\s*/i
const leadingFlag = /^\s*([\u{1F1E6}-\u{1F1FF}]{2})\s*/u
const protocolSuffix = /[-_](?:vless|vmess|reality|hysteria2?|trojan|shadowsocks|ss)(?:[-_ ]|$)/i
