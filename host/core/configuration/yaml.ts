import type { ScalarTag, Tags } from 'yaml'
import { parseWithDigits } from '../exact-json.ts'
import { yaml } from '../libraries.ts'
import { runWithTimeout } from '../run-with-timeout.ts'

/**
 * Reads a configuration. Most of a large one is its list of rules, and the library takes most of a second for 50,000
 * of them, so plain lists and values in JSON are read here, and only the rest is left to it.
 */
export function readYaml(text: string): unknown {
  // Where brackets span several lines, a key at the start of a line may not be a top-level one.
  if (/^[[{\]}]/m.test(text)) return readJson(text) ?? readAnyYaml(text)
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
  const document = readAnyYaml(rest.join('\n'))
  if (typeof document === 'object' && document !== null)
    for (const [key, value] of values) Reflect.set(document, key, value)
  return document
}

/** Reads a list with one plain text or one JSON value on each line; returns undefined for any other. */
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

/** Matches plain strings: with a comma it is neither a number nor a boolean, and ": " or "#" could end the text. */
const plainText = /^[A-Za-z](?:[^:#,]|:(?! |$))*,(?:[^:#]|:(?! |$))*$/

function readJson(text: string): unknown {
  if (!/^\s*["[{]/.test(text)) return
  try {
    return parseWithDigits(text, exactNumber)
  } catch {
    return undefined
  }
}

/** Keeps a number as text when it would lose digits: 0123 or 12345678901234567890 may be a password. */
const exactNumber = (text: string, number: unknown) => (String(number) === text ? number : text)

function readAnyYaml(text: string): unknown {
  const { isScalar, parseDocument, visit } = yaml()
  return runWithTimeout(parseTimeoutMs, () => {
    const document = parseDocument(text, {
      merge: true,
      customTags: keepDigits,
      // Checked below: the library would compare each key with all others.
      uniqueKeys: false,
      // Warnings would show parts of the text.
      logLevel: 'error',
    })
    const [error] = document.errors
    if (error) throw error
    visit(document, {
      Map(_, { items }) {
        const keys = new Set<unknown>()
        for (const { key } of items) {
          const name = isScalar(key) ? key.value : key
          if (keys.has(name)) throw new SyntaxError(`"${String(name)}" stands there twice`)
          keys.add(name)
        }
      },
    })
    const value: unknown = document.toJS({ maxAliasCount: -1 })
    if (countValues(value) > maxValues) throw new RangeError('It is too long')
    return value
  })
}

const parseTimeoutMs = 10_000
const maxValues = 10_000_000

/** Counts values with all aliases expanded: with these, a short text can stand for a huge or an endless document. */
function countValues(value: unknown, counted = new Map<object, number>()): number {
  if (typeof value !== 'object' || value === null) return 1
  const known = counted.get(value)
  if (known !== undefined) return known
  counted.set(value, Infinity)
  let count = 1
  for (const part of Object.values(value)) count += countValues(part, counted)
  counted.set(value, count)
  return count
}

function keepDigits(tags: Tags): Tags {
  return tags.map((tag) => {
    if (typeof tag === 'string' || !('resolve' in tag) || !/:(int|float)$/.test(tag.tag)) return tag
    const scalar = tag as ScalarTag
    const resolve: ScalarTag['resolve'] = (text, ...more) =>
      exactNumber(text, scalar.resolve(text, ...more))
    return { ...scalar, resolve }
  })
}
