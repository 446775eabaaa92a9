/** Parses an http, https or ftp URL with a host; null for any other text. */
export function webUri(text: string): URL | null {
  return looksLikeWebAddress.test(text) ? URL.parse(text) : null
}

/** `URL` alone would skip slashes and line breaks until it finds a host. */
const looksLikeWebAddress = /^(https?|ftp):\/\/[^\s/?#\\][^\t\r\n]*$/i

/** Like `webUri`, but null for a URL with a user name: "https://bank.test@other.test" hides where it leads. */
export function webUriWithoutLogin(text: string): URL | null {
  const uri = webUri(text)
  return uri && !uri.username && !uri.password ? uri : null
}

/** Whether the text is an http or https URL without user name and password. */
export function isOpenPage(url: string): boolean {
  // oxlint-disable-next-line no-control-regex
  return !/[\0- \x7f]/.test(url) && /^https?:$/.test(webUriWithoutLogin(url)?.protocol ?? '')
}

/** Whether the text is a share link, which describes a proxy. */
export function isShareLink(text: string): boolean {
  return shareLink.test(text)
}

const shareLink =
  /^(hysteria|(hysteria2|hy2)(\+realm)?|tuic|trojan|vless|vmess|ssr?|socks5?|socks5h|anytls|mierus):\/\/[^\r\n]+$/i
