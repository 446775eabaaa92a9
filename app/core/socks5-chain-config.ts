import { integer, string, type ValueOf } from '../common/records/kind.ts'
import { isTrue } from '../common/records/lenient-kinds.ts'
import { record } from '../common/records/record.ts'

/** The exit proxy: the person's own SOCKS5 server, which their traffic goes through after the line. */
export const Socks5ChainConfig = record({
  enabled: isTrue,
  host: string.or(''),
  port: integer.or(1080),
  username: string.or(''),
  password: string.or(''),
})
export interface Socks5ChainConfig extends ValueOf<typeof Socks5ChainConfig> {}

export type Socks5ChainIssue = 'port' | 'host' | 'authentication'

/** The first error in the settings; null when they are valid. */
export function issue(config: Socks5ChainConfig): Socks5ChainIssue | null {
  const { port, username, password } = config
  if (port < 1 || port > 65535) return 'port'
  if (!isHost(config.host.trim())) return 'host'
  const fits = (text: string) => new TextEncoder().encode(text).length <= 255
  const authenticates = (username === '') === (password === '') && fits(username) && fits(password)
  return authenticates ? null : 'authentication'
}

/** Whether the text is a host name or IP address alone, without scheme, port or path. */
function isHost(text: string): boolean {
  const address = text.replace(/[[\]]/g, '')
  const isIpv6 = /^[\da-f:.]+$/i.test(address) && URL.canParse(`http://[${address}]`)
  return isIpv6 || /^[\w.~!$&'()*+,;=-]+$/.test(text)
}
