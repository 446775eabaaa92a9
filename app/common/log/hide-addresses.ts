/**
 * Shortens each URL in a text to scheme and host: its user, path and query may contain a token or a password. For other
 * schemes than the web's, the host may be secret too, and only the scheme stays.
 */
export function hideAddresses(text: string): string {
  return text.replace(addressPattern, (address, scheme: string, rest: string) => {
    if (isOwnCode(address)) return address
    const host = webSchemes.test(scheme) ? hostPattern.exec(rest)?.[1] : undefined
    if (!host) return `${scheme}://…`
    return host === rest ? address : `${scheme}://${host}/…`
  })
}

/** Matches URLs, without the punctuation of the sentence around them. */
const addressPattern = /\b([a-z][a-z\d+.-]{1,20}):\/\/([^\s"'<>`]*[^\s"'<>`.,:;!?)\]}])/gi
const webSchemes = /^(https?|wss?)$/i
const hostPattern = /^(?:[^/?#]*@)?((?:[^\s/?#@:[\]]+|\[[\d.:a-f]+\])(?::\d+)?)(?=[/?#]|$)/i

/** Whether the URL is one of the page's own scripts, as in a stack trace. */
function isOwnCode(address: string): boolean {
  return address.startsWith(`${globalThis.location?.origin}/`) && /:\d+:\d+$/.test(address)
}
