import { decodeBase64 } from '../../common/encodings/base64.ts'
import address from './built-in.json?url&inline'

/**
 * The configuration that comes with the app. Within the app it stands in base64, so that whoever blocks services by
 * searching apps for their hosts doesn't find it.
 */
export function builtInConfig(): string {
  const encoded = address.slice(address.indexOf(',') + 1)
  return new TextDecoder().decode(decodeBase64(encoded))
}
