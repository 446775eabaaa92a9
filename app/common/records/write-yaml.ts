import { entriesOf, isList, type JsonObject, stringifyJson } from './json.ts'

/**
 * Writes a document as YAML with each value as JSON on one line. For a long list, that is many times faster to write
 * and to parse than the output of YAML libraries.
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
