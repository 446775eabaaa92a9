import { isObject, type Json, type JsonObject, parseJson } from '../../common/records/json.ts'

/** The limit for documents that the service publishes. */
export const maxDocumentBytes = 65_536

/** Whether the value is a valid version number. */
export const isVersion = (json: Json | undefined): json is number =>
  Number.isSafeInteger(json) && (json as number) >= 1

export const utf8 = new TextEncoder()
/** Throws on invalid UTF-8. */
export const strictUtf8 = new TextDecoder('utf-8', { fatal: true })

export const parseObject = (text: string): JsonObject => requireObject(parseJson(text))

export function requireObject(json: Json | undefined): JsonObject {
  if (isObject(json)) return json
  throw new SyntaxError('Expected a platform JSON object')
}
