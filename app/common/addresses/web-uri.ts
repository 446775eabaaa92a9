/** The address, when the text is one of the web with a host. */
export function webUri(text: string): URL | null {
  return looksLikeWebAddress.test(text) ? URL.parse(text) : null
}

/** `URL` alone would skip slashes and line breaks until it finds a host. */
const looksLikeWebAddress = /^(https?|ftp):\/\/[^\s/?#\\][^\t\r\n]*$/i

/** Whether it is a web page that asks for no login in its address. */
export function isOpenPage(url: string): boolean {
  const uri = webUri(url)
  // oxlint-disable-next-line no-control-regex
  if (!uri || /[\0- \x7f]/.test(url)) return false
  return /^https?:$/.test(uri.protocol) && uri.username === '' && uri.password === ''
}

/** Whether the text is one link that describes a proxy. */
export function isShareLink(text: string): boolean {
  return shareLink.test(text)
}

const shareLink =
  /^(hysteria|(hysteria2|hy2)(\+realm)?|tuic|trojan|vless|vmess|ssr?|socks5?|socks5h|anytls|mierus):\/\/[^\r\n]+$/i
