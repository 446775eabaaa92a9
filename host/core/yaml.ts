import { parse, type ScalarTag, type Tags } from 'yaml'

/**
 * Reads a configuration. Most of a large one is its list of rules, and the library takes most of a second for 50,000
 * of them, so plain lists and values in JSON are read here, and only the rest is left to it.
 */
export function readYaml(text: string): unknown {
  const lines = text.split(/\r?\n/)
  const values = new Map<string, unknown>()
  const rest: string[] = []
  for (let at = 0; at < lines.length; ) {
    const line = lines[at++] ?? ''
    const [, key, json] = /^"?([\w-]+)"?:(?: +([[{].*))?\s*$/.exec(line) ?? []
    const list = key && !json ? readPlainList(lines, at) : undefined
    const value = list?.items ?? (json && readJson(json))
    if (key && value) {
      values.set(key, value)
      rest.push(`${key}: []`)
      at = list?.end ?? at
    } else rest.push(line)
  }
  const document: unknown = parse(rest.join('\n'), { merge: true, customTags: keepDigits })
  if (typeof document === 'object' && document !== null)
    for (const [key, value] of values) Reflect.set(document, key, value)
  return document
}

/** Reads a list with one plain text or one JSON value on each line; nothing when it has anything else. */
function readPlainList(
  lines: readonly string[],
  start: number,
): { items: unknown[]; end: number } | undefined {
  const dash = /^ *- +/.exec(lines[start] ?? '')?.[0]
  if (!dash) return
  const items: unknown[] = []
  let at = start
  for (; at < lines.length; at++) {
    const line = lines[at] ?? ''
    if (line.startsWith(dash)) {
      const item = line.slice(dash.length).trimEnd()
      const value = plainText.test(item) ? item : readJson(item)
      if (value === undefined) return
      items.push(value)
    } else if (/^\S/.test(line) && !/^[#-]/.test(line)) break
    else if (!/^\s*(#.*)?$/.test(line)) return
  }
  return { items, end: at }
}

/** With a comma it is neither a number nor a truth value, and without ": " and "#" it is nothing but text. */
const plainText = /^[A-Za-z](?:[^:#,]|:(?! |$))*,(?:[^:#]|:(?! |$))*$/

function readJson(text: string): unknown {
  if (!/^["[{]/.test(text)) return
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** A password of digits only, such as 0123 or 12345678901234567890, is a number to YAML. It keeps every digit as text. */
function keepDigits(tags: Tags): Tags {
  return tags.map((tag) => {
    if (typeof tag === 'string' || !('resolve' in tag) || !/:(int|float)$/.test(tag.tag)) return tag
    const scalar = tag as ScalarTag
    const resolve: ScalarTag['resolve'] = (text, ...more) => {
      const number = scalar.resolve(text, ...more)
      return String(number) === text ? number : text
    }
    return { ...scalar, resolve }
  })
}
