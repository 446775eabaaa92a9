import type { HttpHead } from '../../../device/http.ts'
import { MessageException } from '../exceptions.ts'

/** The value of a header; undefined when it is missing. Throws when the header is repeated. */
export function headerValue({ headers }: HttpHead, name: string): string | undefined {
  const [value, ...others] = headers
    .filter((header) => header[0] === name)
    .map(([, value]) => value)
  if (others.length === 0) return value
  throw new MessageException(`The server sent more than one header "${name}".`)
}

/** The file name in a `Content-Disposition` header. `filename*`, which allows any alphabet, has precedence. */
export function getFileNameForDisposition(header: string | undefined): string | undefined {
  const pieces = (header ?? '').matchAll(parameter)
  const parameters = new Map(
    Array.from(pieces, ([, name = '', quoted, plain = '']) => [
      name.toLowerCase(),
      quoted?.replace(/\\(.)/g, '$1') ?? plain.trim(),
    ]),
  )
  return decodeExtended(parameters.get('filename*')) || parameters.get('filename') || undefined
}

/** `; name="quoted"` or `; name=plain` */
const parameter = /;\s*([^\s=;]+)\s*=\s*(?:"((?:\\.|[^"\\])*)"|([^;]*))/g

/** Decodes an extended parameter such as "UTF-8'en'Home%20line"; undefined when it is malformed. */
function decodeExtended(value: string | undefined): string | undefined {
  const encoded = value?.match(/^[^']*'[^']*'(.*)$/)?.[1]
  try {
    return encoded && decodeURIComponent(encoded)
  } catch {
    return undefined
  }
}
