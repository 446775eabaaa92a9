import { entriesOf, isList, type JsonObject, stringifyJson } from './json.ts'

/**
 * Writes a document as YAML, with one value in JSON on each line. That is valid, and many times faster to write and to
 * read than what the libraries make of a long list.
 */
export function writeYaml(document: JsonObject): string {
  const lines: string[] = []
  for (const [key, value] of entriesOf(document)) {
    const name = `${JSON.stringify(key)}:`
    if (isList(value) && value.length > 0) {
      lines.push(name)
      for (const item of value) lines.push(`- ${stringifyJson(item)}`)
    } else lines.push(`${name} ${stringifyJson(value)}`)
  }
  return `${lines.join('\n')}\n`
}
