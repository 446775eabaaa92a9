import { decodeBase64 } from '../../common/encodings/base64.ts'
import address from './built-in.json?url&inline'

/**
 * The configuration that comes with the app. It is encoded in base64, so that censors don't find the service's hosts by
 * searching the app's files.
 */
export function builtInConfig(): string {
  const encoded = address.slice(address.indexOf(',') + 1)
  return new TextDecoder().decode(decodeBase64(encoded))
}
