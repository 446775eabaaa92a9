/*
 * Validates and normalises the URL lists of configurations and discovery documents; one bad entry
 * throws and rejects the whole list.
 */
import { isPrivateHost } from '../../../device/private-host.ts'
import { webUriWithoutLogin } from '../../common/addresses/web-uri.ts'
import { isList, type Json } from '../../common/records/json.ts'

/** Reads a list of public https URLs without duplicates. With `originOnly`, a path is refused. */
export function platformUris(json: Json, originOnly: boolean): readonly string[] {
  if (!isList(json) || json.length > 64) throw new SyntaxError('Invalid platform URL list')
  // Duplicates are removed after normalising, so an origin written with and without its final
  // slash is one entry.
  return [...new Set(json.map((item) => readUri(item, originOnly)))]
}

function readUri(json: Json, originOnly: boolean): string {
  if (typeof json !== 'string' || json.length > 2048) throw new SyntaxError('Invalid platform URL')
  const url = webUriWithoutLogin(json)
  // A missing URL stops at the first comparison. Searching the href also finds a bare question
  // mark, for which `search` would be empty.
  if (url?.protocol !== 'https:' || /[?#]/.test(url.href) || (originOnly && url.pathname !== '/')) {
    throw new SyntaxError('Invalid platform HTTPS URL')
  }
  if (isPrivateHost(url.hostname)) {
    throw new SyntaxError('Private platform destinations are forbidden')
  }
  return originOnly ? url.origin : url.href
}
