/** The address, when the text is one of the web with a host. */
export function webUri(text: string): URL | null {
  return looksLikeWebAddress.test(text) ? URL.parse(text) : null
}

/** `URL` alone would skip slashes and line breaks until it finds a host. */
const looksLikeWebAddress = /^(https?|ftp):\/\/[^\s/?#\\][^\t\r\n]*$/i

/** The same, unless it carries a login: "https://bank.test@other.test" hides where it leads. */
export function webUriWithoutLogin(text: string): URL | null {
  const uri = webUri(text)
  return uri && !uri.username && !uri.password ? uri : null
}

/** Whether it is a web page that asks for no login in its address. */
export function isOpenPage(url: string): boolean {
  // oxlint-disable-next-line no-control-regex
  return !/[\0- \x7f]/.test(url) && /^https?:$/.test(webUriWithoutLogin(url)?.protocol ?? '')
}

/** Whether the text is one link that describes a proxy. */
export function isShareLink(text: string): boolean {
  return shareLink.test(text)
}

const shareLink =
  /^(hysteria|(hysteria2|hy2)(\+realm)?|tuic|trojan|vless|vmess|ssr?|socks5?|socks5h|anytls|mierus):\/\/[^\r\n]+$/i
