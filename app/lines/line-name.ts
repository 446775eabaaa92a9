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

const leadingFlag = /^\s*([\u{1F1E6}-\u{1F1FF}]{2})\s*/u
const protocolSuffix = /[-_](?:vless|vmess|reality|hysteria2?|trojan|shadowsocks|ss)(?:[-_ ]|$)/i
