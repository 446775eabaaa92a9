/** Throws a `SyntaxError` for anything but complete, padded base64. */
export function decodeBase64(text: string): Uint8Array<ArrayBuffer> {
  if (!/^[A-Za-z\d+/]*={0,2}$/.test(text) || text.length % 4 !== 0) {
    throw new SyntaxError('The text is not base64')
  }
  const characters = atob(text)
  const bytes = new Uint8Array(characters.length)
  // Many times faster than `Uint8Array.from`.
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at)
  return bytes
}

export function encodeBase64(bytes: Uint8Array): string {
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}

/** Decodes padded base64url, which has "-" and "_" in place of "+" and "/". */
export function decodeBase64Url(text: string): Uint8Array<ArrayBuffer> {
  if (/[+/]/.test(text)) throw new SyntaxError('The text is not base64 for addresses')
  return decodeBase64(text.replaceAll('-', '+').replaceAll('_', '/'))
}

export function encodeBase64Url(bytes: Uint8Array): string {
  return encodeBase64(bytes).replaceAll('+', '-').replaceAll('/', '_')
}
