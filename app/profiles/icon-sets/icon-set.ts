import { webUri } from '../../common/addresses/web-uri.ts'
import { dateTime } from '../../common/date-time.ts'
import { isList, isObject, type Json, parseJson } from '../../common/records/json.ts'
import { bigint, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

export const IconSetIcon = record({ name: string, url: string })
export interface IconSetIcon extends ValueOf<typeof IconSetIcon> {}

/** A named list of icons for proxy groups. */
export const IconSet = record({
  id: bigint,
  name: string,
  url: string,
  icons: listOf(IconSetIcon),
  /** Null until it was first downloaded. */
  lastUpdateTime: dateTime.orNull,
  order: integer.orNull,
})
export interface IconSet extends ValueOf<typeof IconSet> {}

/** The URL of the icon that represents the set; empty if there are no icons. */
export const cover = ({ icons }: IconSet): string => icons[0]?.url ?? ''

export const updatingKey = ({ id }: IconSet): string => `icon_set_${id}`

/** Parses a downloaded icon set, without icons that have no http or https URL. Throws when none is left. */
export function parseIconSet(text: string): { icons: readonly IconSetIcon[]; name: string } {
  const document = parseJson(text)
  if (!isObject(document) || !isList(document.icons)) throw new SyntaxError('Not an icon set')
  const icons = new Map<string, IconSetIcon>()
  for (const { name, url } of document.icons.filter(isObject)) {
    if (typeof url !== 'string' || icons.has(url)) continue
    const address = webUri(url)
    if (address?.protocol.startsWith('http')) {
      icons.set(url, { name: trimmed(name) || lastSegment(address), url })
    }
  }
  if (icons.size === 0) throw new SyntaxError('An icon set without icons')
  return { icons: [...icons.values()], name: trimmed(document.name) }
}

const trimmed = (json: Json | undefined): string => (typeof json === 'string' ? json.trim() : '')

function lastSegment({ pathname }: URL): string {
  const segment = pathname.split('/').findLast(Boolean) ?? ''
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}
