import { decodePart, hostOf } from '../../http/web-address.ts'

type Definition = Record<string, unknown>

/** A parsed share link, whatever its format. */
interface Link {
  name: string
  server: string
  port: number
  /** What stands before the "@": an id, a password, or a user and a password. */
  user: string
  get: (option: string) => string | undefined
}

/** Reads a list of share links, plain or as a whole in base64. Other lines are left out. */
export function convertShareLinks(text: string): Definition[] {
  const list = text.includes('://') ? text : decodeBase64(text)
  const names = new Set<string>()
  return list.split(/\r?\n/).flatMap((line) => {
    const proxy = convertShareLink(line.trim())
    return proxy ? { ...proxy, name: takeName(proxy.name, names) } : []
  })
}

/** Makes a name unique, as a configuration requires. */
function takeName(wanted: string, taken: Set<string>): string {
  let name = wanted
  for (let number = 2; taken.has(name); number++) name = `${wanted} ${number}`
  taken.add(name)
  return name
}

function convertShareLink(text: string): (Definition & { name: string }) | undefined {
  const [, scheme = ''] = /^([a-z\d+]+):\/\/./i.exec(text) ?? []
  const kind = kinds.get(scheme.toLowerCase())
  const link = kind && (kind.unpack?.(text) ?? readUrl(text))
  if (!link?.server || !(link.port > 0 && link.port < 65536)) return
  const { name, server, port } = link
  const options = Object.entries(kind?.options(link) ?? {}).filter(
    ([, value]) => value || value === 0,
  )
  return { name, type: kind?.type, server, port, ...Object.fromEntries(options) }
}

interface Kind {
  type: string
  options: (link: Link) => Definition
  /** Parses a link that isn't written as a URL; returns undefined when this one is. */
  unpack?: (text: string) => Link | undefined
}

const hysteria2: Kind = {
  type: 'hysteria2',
  options: (link) => ({
    password: link.user,
    ports: link.get('mport'),
    obfs: link.get('obfs'),
    'obfs-password': link.get('obfs-password'),
    ...tlsOptions(link),
  }),
}

const socks5: Kind = {
  type: 'socks5',
  options: ({ user }) => {
    const [username, password] = splitUser(user.includes(':') ? user : decodeBase64(user))
    return { username, password }
  },
}

const kinds = new Map<string, Kind>([
  [
    'ss',
    {
      type: 'ss',
      options: (link) => {
        const [cipher, password] = splitUser(
          link.user.includes(':') ? link.user : decodeBase64(link.user),
        )
        const [plugin, ...options] = link.get('plugin')?.split(';') ?? []
        const pluginOptions = new Map(
          options.map((option) => option.split('=') as [string, string]),
        )
        return {
          cipher,
          password,
          plugin: plugin && /obfs/.test(plugin) ? 'obfs' : plugin,
          'plugin-opts': plugin && {
            mode: pluginOptions.get('obfs') ?? pluginOptions.get('mode'),
            host: pluginOptions.get('obfs-host') ?? pluginOptions.get('host'),
            path: pluginOptions.get('path'),
          },
        }
      },
      unpack: (text) => {
        const [, packed = '', name = ''] = /^ss:\/\/([^#@]+)(#.*)?$/i.exec(text) ?? []
        return packed ? readUrl(`ss://${decodeBase64(packed)}${name}`) : undefined
      },
    },
  ],
  [
    'ssr',
    {
      type: 'ssr',
      options: ({ user, get }) => ({
        cipher: get('cipher'),
        password: decodeBase64(user),
        protocol: get('protocol'),
        'protocol-param': decodeBase64(get('protoparam')),
        obfs: get('obfs'),
        'obfs-param': decodeBase64(get('obfsparam')),
      }),
      unpack: (text) => {
        const [main = '', query] = decodeBase64(text.slice('ssr://'.length)).split('/?')
        const [user = '', obfs = '', cipher = '', protocol = '', port, ...server] = main
          .split(':')
          .reverse()
        const options = new URLSearchParams(query)
        for (const [key, value] of Object.entries({ obfs, cipher, protocol }))
          options.set(key, value)
        const name = decodeBase64(options.get('remarks') ?? '')
        return createLink(name, server.reverse().join(':'), Number(port), user, options)
      },
    },
  ],
  [
    'vmess',
    {
      type: 'vmess',
      options: (link) => ({
        uuid: link.user,
        alterId: Number(link.get('aid') ?? 0),
        cipher: link.get('scy') ?? 'auto',
        ...transportOptions(link),
      }),
      unpack: (text) => {
        const packed = decodeBase64(text.slice('vmess://'.length))
        if (!packed.startsWith('{')) return
        const { ps, add, port, id, net, tls, type: _header, ...others } = readObject(packed)
        const options = new URLSearchParams({ ...others, type: net, security: tls })
        return createLink(ps, add, Number(port), id, options)
      },
    },
  ],
  [
    'vless',
    {
      type: 'vless',
      options: (link) => ({ uuid: link.user, flow: link.get('flow'), ...transportOptions(link) }),
    },
  ],
  [
    'trojan',
    { type: 'trojan', options: (link) => ({ password: link.user, ...transportOptions(link) }) },
  ],
  [
    'hysteria',
    {
      type: 'hysteria',
      options: (link) => ({
        'auth-str': link.get('auth'),
        protocol: link.get('protocol'),
        up: link.get('upmbps'),
        down: link.get('downmbps'),
        obfs: link.get('obfsParam'),
        ...tlsOptions(link),
      }),
    },
  ],
  ...['hysteria2', 'hy2', 'hysteria2+realm', 'hy2+realm'].map(
    (scheme) => [scheme, hysteria2] as const,
  ),
  [
    'tuic',
    {
      type: 'tuic',
      options: (link) => {
        const [uuid, password] = splitUser(link.user)
        const controller = link.get('congestion_control')
        const relay = link.get('udp_relay_mode')
        const options = { 'congestion-controller': controller, 'udp-relay-mode': relay }
        return { uuid, password, ...options, ...tlsOptions(link) }
      },
    },
  ],
  ...['socks', 'socks5', 'socks5h'].map((scheme) => [scheme, socks5] as const),
  ['anytls', { type: 'anytls', options: (link) => ({ password: link.user, ...tlsOptions(link) }) }],
  [
    'mierus',
    {
      type: 'mieru',
      options: (link) => {
        const [username, password] = splitUser(link.user)
        return { username, password, transport: link.get('protocol') ?? 'TCP' }
      },
    },
  ],
])

function tlsOptions({ get }: Link): Definition {
  const unchecked = ['allowInsecure', 'insecure', 'allow_insecure'].some((key) => get(key) === '1')
  return {
    sni: get('sni') ?? get('peer'),
    alpn: get('alpn')?.split(','),
    'skip-cert-verify': unchecked,
    'client-fingerprint': get('fp'),
  }
}

function transportOptions(link: Link): Definition {
  const { get } = link
  const network = get('type')
  const path = get('path')
  const host = get('host')
  const publicKey = get('pbk')
  return {
    network,
    'ws-opts': network === 'ws' && { path, headers: host && { Host: host } },
    'http-opts': network === 'http' && { path: path && [path], headers: host && { Host: [host] } },
    'h2-opts': network === 'h2' && { path, host: host && [host] },
    'grpc-opts': network === 'grpc' && { 'grpc-service-name': get('serviceName') ?? path },
    tls: ['tls', 'reality'].includes(get('security') ?? ''),
    'reality-opts': publicKey && { 'public-key': publicKey, 'short-id': get('sid') },
    servername: get('sni'),
    ...tlsOptions(link),
  }
}

function readUrl(text: string): Link | undefined {
  const url = URL.parse(text)
  if (!url) return
  const user = [url.username, url.password].filter(Boolean).map(decodePart).join(':')
  const port = Number(url.port || url.searchParams.get('port'))
  return createLink(decodePart(url.hash.slice(1)), hostOf(url), port, user, url.searchParams)
}

function createLink(
  name: string,
  server: string,
  port: number,
  user: string,
  options: URLSearchParams,
): Link {
  const get = (key: string) => options.get(key) || undefined
  return { name: name || `${server}:${port}`, server, port, user, get }
}

function readObject(text: string) {
  try {
    return JSON.parse(text)
  } catch {
    // One damaged link must not cost the others.
    return {}
  }
}

/** Takes "user:password" apart; only the password may have colons. */
function splitUser(user: string): [string, string] {
  const colon = user.indexOf(':')
  return colon < 0 ? [user, ''] : [user.slice(0, colon), user.slice(colon + 1)]
}

/** Accepts both alphabets of base64, with or without padding. */
function decodeBase64(text = ''): string {
  return Buffer.from(text, 'base64').toString()
}
