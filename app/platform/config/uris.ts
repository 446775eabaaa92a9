import { webUri } from '../../common/addresses/web-uri.ts'
import { isList, type Json } from '../../common/records/json.ts'

/** Reads a list of addresses that the app may call, each once. An origin is an address without a path. */
export function platformUris(json: Json, originOnly: boolean): readonly string[] {
  if (!isList(json) || json.length > 64) throw new SyntaxError('Invalid platform URL list')
  return [...new Set(json.map((item) => readUri(item, originOnly)))]
}

function readUri(json: Json, originOnly: boolean): string {
  if (typeof json !== 'string' || json.length > 2048) throw new SyntaxError('Invalid platform URL')
  const url = webUri(json)
  if (
    url?.protocol !== 'https:' ||
    url.username ||
    url.password ||
    /[?#]/.test(url.href) ||
    (originOnly && url.pathname !== '/')
  ) {
    throw new SyntaxError('Invalid platform HTTPS URL')
  }
  if (isPrivateHost(url.hostname)) {
    throw new SyntaxError('Private platform destinations are forbidden')
  }
  return originOnly ? url.origin : url.href
}

/** For the host of a `URL`, where every way to write an IPv4 address has become the usual one. */
export function isPrivateHost(host: string): boolean {
  if (/(^|\.)localhost\.?$|\.local\.?$|:/.test(host)) return true
  const address = /^(\d+)\.(\d+)\.\d+\.\d+$/.exec(host)
  if (!address) return false
  const [first = 0, second = 0] = address.slice(1).map(Number)
  return (
    [0, 10, 127].includes(first) ||
    first >= 224 ||
    (first === 100 && second >= 64 && second < 128) ||
    (first === 169 && second === 254) ||
    (first === 172 && second >= 16 && second < 32) ||
    (first === 192 && second === 168)
  )
}
