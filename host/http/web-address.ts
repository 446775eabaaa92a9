export const isWebUrl = (url: URL | null): url is URL =>
  url?.protocol === 'http:' || url?.protocol === 'https:'

/** The host as a socket takes it: an IPv6 address without its brackets. */
export const hostOf = ({ hostname }: URL): string => hostname.replace(/^\[|\]$/g, '')

export const portOf = ({ protocol, port }: URL): number =>
  Number(port) || (protocol === 'https:' ? 443 : 80)

/** Decodes a part of a URL. One that is not well encoded stays as it is: somebody wrote a plain "%". */
export function decodePart(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}

/** The `authorization` header for the user and password in a URL; undefined when it has none. */
export function authenticationOf({ username, password }: URL) {
  if (!username && !password) return undefined
  return { authorization: basicAuthentication(decodePart(username), decodePart(password)) }
}

export function basicAuthentication(user: string, password: string): string {
  return `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`
}
