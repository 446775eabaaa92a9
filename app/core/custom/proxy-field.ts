/*
 * Builds a table that ties each editable option of a proxy to the editor it needs and to the keys
 * that lead to its value in the definition. Small makers, one for each kind, produce the entries,
 * so an entry is plain data and reads or writes nothing itself. Code that uses the table has to
 * walk the path. Paths may overlap: `wsHost` lies inside the map of `wsHeaders`, and `obfs` and
 * `obfsSecret` share one key but differ in kind.
 */
import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** How an option of a proxy is edited. */
export type ProxyFieldKind = 'text' | 'secret' | 'choice' | 'number' | 'toggle' | 'list' | 'map'

/**
 * The first call fixes the kind, the second collects the keys from the outermost inwards. So
 * `text('ws-opts', 'headers', 'Host')` gives `{ kind: 'text', path: ['ws-opts', 'headers', 'Host']
 * }`, and an option at the top level has a path of one key. The declared kind is the whole union,
 * so the type of an entry doesn't tell which kind it has; that takes a check at run time.
 */
const option =
  (kind: ProxyFieldKind) =>
  (...path: string[]) => ({ kind, path })

const text = option('text')
/**
 * Differs from `text` in nothing but its tag, so hiding the value is up to the code that reads the
 * kind.
 */
const secret = option('secret')
const choice = option('choice')
const number = option('number')
const toggle = option('toggle')
const list = option('list')
const map = option('map')

/** The options that a person may leave empty in a proxy of their own, each with its keys in the definition. */
export const proxyFields = {
  username: text('username'),
  password: secret('password'),
  uuid: text('uuid'),
  psk: secret('psk'),
  key: secret('key'),
  privateKey: secret('private-key'),
  publicKey: text('public-key'),
  privateKeyPassphrase: secret('private-key-passphrase'),
  preSharedKey: secret('pre-shared-key'),
  authStr: secret('auth-str'),
  cipher: choice('cipher'),
  alterId: number('alterId'),
  protocol: choice('protocol'),
  obfs: choice('obfs'),
  transport: choice('transport'),
  up: text('up'),
  down: text('down'),
  network: choice('network'),
  flow: choice('flow'),
  wsPath: text('ws-opts', 'path'),
  wsHost: text('ws-opts', 'headers', 'Host'),
  wsHeaders: map('ws-opts', 'headers'),
  wsMaxEarlyData: number('ws-opts', 'max-early-data'),
  wsEarlyDataHeaderName: text('ws-opts', 'early-data-header-name'),
  wsHttpUpgrade: toggle('ws-opts', 'v2ray-http-upgrade'),
  wsHttpUpgradeFastOpen: toggle('ws-opts', 'v2ray-http-upgrade-fast-open'),
  httpMethod: text('http-opts', 'method'),
  httpPath: list('http-opts', 'path'),
  httpHost: list('http-opts', 'headers', 'Host'),
  httpHeaders: map('http-opts', 'headers'),
  h2Host: list('h2-opts', 'host'),
  h2Path: text('h2-opts', 'path'),
  grpcServiceName: text('grpc-opts', 'grpc-service-name'),
  xhttpPath: text('xhttp-opts', 'path'),
  xhttpHost: text('xhttp-opts', 'host'),
  mkcpSeed: secret('mkcp-opts', 'seed'),
  mkcpHeader: choice('mkcp-opts', 'header'),
  mekyaUrl: text('mekya-opts', 'url'),
  headers: map('headers'),
  tls: toggle('tls'),
  sni: text('sni'),
  servername: text('servername'),
  alpn: list('alpn'),
  skipCertVerify: toggle('skip-cert-verify'),
  clientFingerprint: choice('client-fingerprint'),
  realityPublicKey: text('reality-opts', 'public-key'),
  realityShortId: text('reality-opts', 'short-id'),
  plugin: choice('plugin'),
  pluginMode: text('plugin-opts', 'mode'),
  pluginHost: text('plugin-opts', 'host'),
  pluginPath: text('plugin-opts', 'path'),
  pluginUsername: text('plugin-opts', 'username'),
  pluginPassword: secret('plugin-opts', 'password'),
  pluginVersion: number('plugin-opts', 'version'),
  pluginVersionHint: choice('plugin-opts', 'version-hint'),
  pluginRestlsScript: text('plugin-opts', 'restls-script'),
  pluginKey: secret('plugin-opts', 'key'),
  pluginCrypt: choice('plugin-opts', 'crypt'),
  pluginTls: toggle('plugin-opts', 'tls'),
  pluginMux: toggle('plugin-opts', 'mux'),
  pluginSkipCertVerify: toggle('plugin-opts', 'skip-cert-verify'),
  udpOverTcp: toggle('udp-over-tcp'),
  protocolParam: text('protocol-param'),
  obfsParam: text('obfs-param'),
  obfsPassword: secret('obfs-password'),
  obfsSecret: secret('obfs'),
  obfsMode: choice('obfs-opts', 'mode'),
  obfsHost: text('obfs-opts', 'host'),
  version: number('version'),
  ports: text('ports'),
  hopInterval: text('hop-interval'),
  congestionController: choice('congestion-controller'),
  udpRelayMode: choice('udp-relay-mode'),
  reduceRtt: toggle('reduce-rtt'),
  ip: text('ip'),
  ipv6: text('ipv6'),
  allowedIps: list('allowed-ips'),
  dns: list('dns'),
  remoteDnsResolve: toggle('remote-dns-resolve'),
  mtu: number('mtu'),
  tfo: toggle('tfo'),
  mptcp: toggle('mptcp'),
  interfaceName: text('interface-name'),
  routingMark: number('routing-mark'),
  ipVersion: choice('ip-version'),
}
/**
 * Derived from the table's keys, so a new entry extends the union, and renaming one makes uses of
 * the old name fail the type check.
 */
export type ProxyField = keyof typeof proxyFields

/** The values of `ipVersion`: which IP addresses of its server a proxy connects to. */
export const IpVersion = oneOf({
  dual: 'dual',
  ipv4: 'ipv4',
  ipv6: 'ipv6',
  ipv4Prefer: 'ipv4-prefer',
  ipv6Prefer: 'ipv6-prefer',
})
/**
 * In code a value is the name on the left, such as `ipv4Prefer`; the text on the right,
 * `ipv4-prefer`, is its written form.
 */
export type IpVersion = ValueOf<typeof IpVersion>
